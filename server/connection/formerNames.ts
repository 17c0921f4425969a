import type { MethodName, PublicationName } from '@/both/contract'

/** What pages of older versions ask for by another name. */
const PRESENT = {
  AllVideoSessionsLimit: 'allVideoSessions',
  allActiveAddonsForClient: 'allActiveAddonsForClientStatic',
  allClients: 'allClientsStatic',
  clientByUserId: 'clientProfileByUserIdBasic',
  removeLiveSession: 'removeParticipantLiveSession',
  videoSessions: 'allVideoSessions',
} satisfies Record<string, MethodName | PublicationName>

/** Of these, the arguments stand elsewhere now. */
const PLACES: { readonly [name: string]: (args: readonly unknown[]) => unknown[] } = {
  removeLiveSession: ([session, client, voucherBack]) => [session, client, undefined, voucherBack],
}

/** What the server does by itself, or tells with something else: such a page goes on, and nothing happens twice. */
const NEEDLESS = new Set([
  // What follows from an account, an activity, a session or a purchase.
  ...['addNoteNewClient', 'automationsAssignClient', 'collaboratorEnrollmentEmails', 'deleteMeetingEmails'],
  ...['demoClients', 'registerActivityTaskForClient', 'removeScheduledTask', 'sendMailDuplicateFromCalendar'],
  ...['sendMailEditDateFromCalendar', 'setVoucherScheduleTask', 'settingTagsExercises'],
  ...['updateClientTagsOfProfessional', 'updateExercisesInWorkouts', 'updateLastCalEventCompleted'],
  // Nobody learns who has an account.
  ...['clientByEmail', 'findClientByEmail'],
  // Pictures and recordings open by their ids.
  ...['allCommunityGroupsImages', 'allExercisesImages', 'allMassiveVoiceNotes', 'allProfileImages'],
  ...['allRecipesImages', 'allVoiceNotes', 'allVoiceNotesCollaborator', 'allVoiceNotesCommunity'],
  ...['chatImageById', 'clientWorkoutPhotos', 'groupsProfilePhoto', 'groupsUsersPhoto', 'imageLiveSession'],
  // Comes with what holds it.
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
