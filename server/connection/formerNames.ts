/**
 * Pages of older versions stay open after an update, and still call methods and publications that were renamed or
 * removed. `calls.ts` uses these lists to answer them.
 */
import type { MethodName, PublicationName } from '@/both/contract'

/** Old names of methods and publications, with the present name. */
const PRESENT = {
  AllVideoSessionsLimit: 'allVideoSessions',
  allActiveAddonsForClient: 'allActiveAddonsForClientStatic',
  allClients: 'allClientsStatic',
  clientByUserId: 'clientProfileByUserIdBasic',
  removeLiveSession: 'removeParticipantLiveSession',
  videoSessions: 'allVideoSessions',
} satisfies Record<string, MethodName | PublicationName>

/** For old names whose arguments have changed, too: returns the present arguments. */
const PLACES: { readonly [name: string]: (args: readonly unknown[]) => unknown[] } = {
  removeLiveSession: ([session, client, voucherBack]) => [session, client, undefined, voucherBack],
}

/**
 * Removed names. The server does their work by itself, or delivers their data with something else. Such a call succeeds
 * and does nothing, so the old page goes on and nothing is done twice.
 */
const NEEDLESS = new Set([
  // Follows automatically from a new account, an activity, a session or a purchase.
  ...['addNoteNewClient', 'automationsAssignClient', 'collaboratorEnrollmentEmails', 'deleteMeetingEmails'],
  ...['demoClients', 'registerActivityTaskForClient', 'removeScheduledTask', 'sendMailDuplicateFromCalendar'],
  ...['sendMailEditDateFromCalendar', 'setVoucherScheduleTask', 'settingTagsExercises'],
  ...['updateClientTagsOfProfessional', 'updateExercisesInWorkouts', 'updateLastCalEventCompleted'],
  // Removed, because they told anybody which emails have an account.
  ...['clientByEmail', 'findClientByEmail'],
  // Pictures and recordings are opened by their ids.
  ...['allCommunityGroupsImages', 'allExercisesImages', 'allMassiveVoiceNotes', 'allProfileImages'],
  ...['allRecipesImages', 'allVoiceNotes', 'allVoiceNotesCollaborator', 'allVoiceNotesCommunity'],
  ...['chatImageById', 'clientWorkoutPhotos', 'groupsProfilePhoto', 'groupsUsersPhoto', 'imageLiveSession'],
  // Delivered with the document that contains them.
  ...[
    'allFoodEditableForTrainer',
    'docsForTrainer',
    'exercisesClient',
    'getWorkoutById',
    'workoutsByExerciseId',
  ],
])

export const isNeedless = (name: string) => NEEDLESS.has(name)
export const presentName = (name: string) =>
  Object.hasOwn(PRESENT, name) ? PRESENT[name as keyof typeof PRESENT] : name
export const presentArguments = (name: string, args: unknown[]) =>
  Object.hasOwn(PLACES, name) ? PLACES[name]!(args) : args
