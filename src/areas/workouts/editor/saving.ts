import { savedItem, updateOrCreate } from '@/areas/library'
import type { Saved } from '@/both/contract/library'
import type { WorkoutContent } from '@/both/contract/workouts'
import { copy } from '@/both/frozen'
import { randomId } from '@/both/ids'
import { CalEvents, Workouts } from '@/collections'
import { call } from '@/core/connection'
import { formatDayInText } from '@/core/helpers/dateTime'
import { dayOf, plannedAt, plannedDay } from '@/core/helpers/days'
import { needsApproval } from '@/core/whoAmI'
import { t, type TextKey } from '@/i18n'
import { confirm, Canceled, showError } from '@/kit/messages'
import { openedEditor, type WorkoutPlace } from '../openers'
import type { Source } from './source'

type PlaceOf<Kind extends WorkoutPlace['kind']> = Extract<WorkoutPlace, { kind: Kind }>
/** The message that the user sees after saving. */
export type Success = [title: string, text: string]

const messageOf = (title: TextKey, text: TextKey): Success => [t(title), t(text)]
const updatedMessage = () => messageOf('library.documents.UPDATEFINAL', 'modals.viewworkout.UPDATEINLIBRARY')
const waitsForApprovalMessage = () => messageOf('profactivate.PERFECT', 'modals.viewworkout.VALIDATEWORK')

export const contentOf = ({ name, description, mode, exercises }: WorkoutContent): WorkoutContent =>
  copy({ name, description, mode, exercises })

/** Returns whether a workout in the library has this name. */
export const isNameTaken = (name: string) => !!Workouts.findOne({ name, removed: { $ne: true } })

export const addToLibrary = async (workout: WorkoutContent, save = call): Promise<Saved> => {
  const method = needsApproval.value ? 'addWorkoutToValidate' : 'addWorkoutPrivate'
  const saved = await save(method, contentOf(workout))
  if (!saved.waits) savedItem.value = saved._id
  return saved
}

/**
 * After a workout was planned for a client, also saves the workout in the library. If this fails, shows the error but
 * does not throw: the editor would stay open, and saving again would plan the workout twice.
 */
export const alsoSaveInLibrary = async (
  workout: WorkoutContent,
  [title, text]: Success,
): Promise<Success> => {
  try {
    const { waits } = await addToLibrary(workout)
    return [title, waits ? `${text} ${t('profactivate.VALIDATE')}` : text]
  } catch (refusal) {
    showError(refusal)
    return [title, text]
  }
}

const saveInLibrary = async (
  place: PlaceOf<'library'>,
  values: WorkoutContent,
  { workout }: Source,
  save: typeof call,
) => {
  const create = async () => {
    const { waits } = await addToLibrary(values, save)
    return waits
      ? waitsForApprovalMessage()
      : messageOf('modals.viewworkout.NEWWORKOUT', 'library.activity.workouts.SUCCESS')
  }
  const { workoutId } = place
  if (!workoutId) return create()
  const method = needsApproval.value ? 'updateWorkoutReturnValidation' : 'updateWorkout'
  return updateOrCreate(async () => {
    const { waits } = await save(method, values, workoutId, contentOf(workout!))
    return waits ? waitsForApprovalMessage() : updatedMessage()
  }, create)
}

const saveInApprovalQueue = async (
  place: PlaceOf<'approval'>,
  values: WorkoutContent,
  { workout }: Source,
  save: typeof call,
) => {
  await save('updateWorkoutToValidate', values, place.workoutId, contentOf(workout!))
  return waitsForApprovalMessage()
}

export const approveWorkout = async (workoutId: string, version: Date | null) => {
  await call('validateWorkout', workoutId, version)
  return messageOf('library.nutrition.valcontent.VALIDATEWORD', 'modals.viewworkout.VALIDATEOK')
}

const askToChangeLaterEvents = async (name: string, date: Date, others: number) => {
  const question = `${t('modals.viewworkout.FOUND', { count: others })} ${t('modals.viewworkout.WITHNAME', { name })}`
  const answer = await confirm({
    icon: 'info',
    harmless: true,
    title: t('modals.viewworkout.EDITPERIOD'),
    text: `${question} ${t('modals.viewworkout.AFTER', { day: formatDayInText(date) })}`,
    otherLabel: t('modals.viewworkout.JUSTHIS'),
    confirmLabel: t('modals.viewworkout.THISANDPOST', { count: others + 1 }),
  })
  if (answer === 'dismissed') throw new Canceled()
  return answer === 'confirmed'
}

/**
 * Asks for confirmation if the client has completed the workout since the editor was opened. Throws `Canceled` if the
 * user cancels.
 */
const confirmIfCompleted = async (eventId: string) => {
  const event = CalEvents.findOne(eventId)
  if (!event?.completed) return
  const question = {
    icon: 'info',
    harmless: true,
    title: event.title,
    confirmLabel: t('kit.news.GOON'),
  } as const
  if ((await confirm({ ...question, text: t('kit.news.DONE') })) !== 'confirmed') throw new Canceled()
}

/**
 * Saves the workout of an event. If other events on the same day or later have a workout with the same name, asks
 * whether to change these events, too.
 */
const saveEvent = async (
  { clientId, eventId, date = new Date() }: PlaceOf<'event'>,
  values: WorkoutContent,
  { event, workout }: Source,
  save: typeof call,
): Promise<Success> => {
  await confirmIfCompleted(eventId)
  // If a colleague has deleted the event, the page does not know it after a reload.
  const gone = { _id: eventId, clientId, type: 'workout', title: workout!.name, date } as const
  const start = { ...(event ?? gone), workout: workout! }
  const edited = { ...copy(start), title: values.name, workout: { ...copy(start.workout), ...values } }
  const [before, day] = [start.workout.name, plannedDay(start)]
  // A deleted event is saved as a new one, and the later events stay unchanged.
  const laterEvents = CalEvents.findOne(eventId)
    ? await call('futureWorkoutEventToClient', clientId, before, start.date, day)
    : []
  const others = laterEvents.filter(({ _id }) => _id !== eventId).length
  if (others > 0 && (await askToChangeLaterEvents(before, plannedAt(start), others))) {
    const later = { _clientId: clientId, _workoutName: before, _date: start.date, _day: day }
    const count = await save('updateFutureEventToClient', { ...later, _calEventUpdated: edited }, start)
    if (count > others) return messageOf('profactivate.PERFECT', 'modals.viewworkout.UPDATEWORKOUTS')
    return [t('profactivate.PERFECT'), t('modals.viewworkout.UPDATESOME', { count, all: others + 1 })]
  }
  const update = async () => {
    await save('updateEventToClient', edited, eventId, start)
    return messageOf(
      'profactivate.PERFECT',
      others ? 'modals.viewworkout.ONLYTHISDAY' : 'modals.viewworkout.UPDATEWORKOUT',
    )
  }
  const sameDay = { kind: 'newEvents', clientId, dates: [plannedAt(start)] } as const
  const create = () => saveNewEvents(sameDay, values, start, save)
  return updateOrCreate(update, create, t('modals.viewevent.GONE'))
}

const saveNewEvents = async (
  { clientId, dates }: PlaceOf<'newEvents'>,
  values: WorkoutContent,
  { workout }: Source,
  save: typeof call,
) => {
  const event = {
    clientId,
    type: 'workout',
    title: values.name,
    workout: { ...copy(workout), ...values },
  } as const
  const days = dates.map(date => ({ day: dayOf(date), date }))
  await save('addEventsOnDays', [event], days)
  const isSeries = dates.length > 1
  return messageOf(
    'profactivate.PERFECT',
    isSeries ? 'modals.viewworkout.PROGRAMWORKSOK' : 'modals.viewworkout.PROGRAMWORKOK',
  )
}

/**
 * Saves the workout as a new workout in the library, and adds a copy to a day of a program. A workout that needs
 * approval is only saved in the library.
 */
const saveForProgram = async (
  { kind: _, workout: _old, ...day }: PlaceOf<'program'>,
  values: WorkoutContent,
) => {
  const { putTask } = openedEditor.value!
  const { _id, waits } = await addToLibrary(values)
  if (waits) return waitsForApprovalMessage()
  const workout = { ...copy(Workouts.findOne(_id)), _id, ...values }
  await putTask?.({ id: randomId(), type: 'workout', title: values.name, workout }, day)
  return undefined
}

/**
 * Saves the workout in the place from which the editor was opened, for example the library. `source` is the workout
 * before the changes. `save` calls the server. If the same draft is sent twice, the server detects this, and runs the
 * call only once.
 */
export const saveWorkout = (
  place: WorkoutPlace,
  values: WorkoutContent,
  source: Source,
  save: typeof call,
): Promise<Success | undefined> => {
  switch (place.kind) {
    case 'library':
      return saveInLibrary(place, values, source, save)
    case 'approval':
      return saveInApprovalQueue(place, values, source, save)
    case 'event':
      return saveEvent(place, values, source, save)
    case 'newEvents':
      return saveNewEvents(place, values, source, save)
    case 'program':
      return saveForProgram(place, values)
  }
}
