/**
 * After an update, pages of an older version of the application stay open, and still call methods and publications that
 * were renamed or removed. `calls.ts` uses these lists to answer them.
 */
import type { MethodName, PublicationName } from '@/both/contract'

/** Former names of methods and publications, with the current names. */
const CURRENT_NAMES = {
  AllVideoSessionsLimit: 'allVideoSessions',
  allActiveAddonsForClient: 'allActiveAddonsForClientStatic',
  allClients: 'allClientsStatic',
  clientByUserId: 'clientProfileByUserIdBasic',
  removeLiveSession: 'removeParticipantLiveSession',
  videoSessions: 'allVideoSessions',
} satisfies Record<string, MethodName | PublicationName>

/**
 * Some renamed methods also have new arguments. For each of them, a function converts the arguments that pages of an
 * older version of the application send.
 */
const CURRENT_ARGUMENTS: { readonly [name: string]: (args: readonly unknown[]) => unknown[] } = {
  removeLiveSession: ([session, client, voucherBack]) => [session, client, undefined, voucherBack],
}

/**
 * Methods and publications that were removed. The server now does their work automatically, or delivers their data with
 * other documents. Calling them succeeds and does nothing, so that pages of an older version of the application
 * continue to work.
 */
const REMOVED = new Set([
  // The server now does this work automatically after a new account, an activity, a session or a purchase.
  ...['addNoteNewClient', 'automationsAssignClient', 'collaboratorEnrollmentEmails', 'deleteMeetingEmails'],
  ...['demoClients', 'registerActivityTaskForClient', 'removeScheduledTask', 'sendMailDuplicateFromCalendar'],
  ...['sendMailEditDateFromCalendar', 'setVoucherScheduleTask', 'settingTagsExercises'],
  ...['updateClientTagsOfProfessional', 'updateExercisesInWorkouts', 'updateLastCalEventCompleted'],
  // Removed, because anybody could use these calls to find out which emails have an account.
  ...['clientByEmail', 'findClientByEmail'],
  // Pages now load pictures and recordings by their ids, without a subscription.
  ...['allCommunityGroupsImages', 'allExercisesImages', 'allMassiveVoiceNotes', 'allProfileImages'],
  ...['allRecipesImages', 'allVoiceNotes', 'allVoiceNotesCollaborator', 'allVoiceNotesCommunity'],
  ...['chatImageById', 'clientWorkoutPhotos', 'groupsProfilePhoto', 'groupsUsersPhoto', 'imageLiveSession'],
  // The documents of these publications are now sent by other publications, together with the documents that refer to
  // them.
  ...[
    'allFoodEditableForTrainer',
    'docsForTrainer',
    'exercisesClient',
    'getWorkoutById',
    'workoutsByExerciseId',
  ],
])

export const isRemovedName = (name: string) => REMOVED.has(name)
export const currentName = (name: string) =>
  Object.hasOwn(CURRENT_NAMES, name) ? CURRENT_NAMES[name as keyof typeof CURRENT_NAMES] : name
export const currentArguments = (name: string, args: unknown[]) =>
  Object.hasOwn(CURRENT_ARGUMENTS, name) ? CURRENT_ARGUMENTS[name]!(args) : args
