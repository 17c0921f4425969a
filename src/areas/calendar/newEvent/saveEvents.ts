import { createSessions } from '@/areas/agenda'
import type { NewCalEvent } from '@/both/contract/calEvents'
import { Clients, Programs } from '@/collections'
import { callQuietly } from '@/core/connection'
import { formatDayInText } from '@/core/helpers/dateTime'
import { atNoon, dayOf, today, type Day } from '@/core/helpers/days'
import { datesOf, type Repetition } from '@/core/helpers/repetition'
import { user } from '@/core/whoAmI'
import { t } from '@/i18n'
import { repetitionFault } from '@/kit/forms'
import { confirm, Canceled } from '@/kit/messages'
import {
  bodyTasks,
  cardioTask,
  isIncomplete,
  messageTask,
  sessionTask,
  videoTask,
  weeksText,
  workoutTask,
  type TaskKind,
  type TaskValues,
} from '@/areas/tasks'

export interface NewEventValues extends TaskValues {
  day?: Day
  repetition: Repetition
}

const timeOf = ({ kind, session, message }: NewEventValues) => {
  if (kind === 'session') return session.from
  return kind === 'message' ? `${message.hour}:00` : '12:00'
}

/**
 * Returns the date of the event or, if the event repeats, all its dates, the earliest first. The last day of the
 * repetition is not included.
 */
export const datesFor = (values: NewEventValues) => {
  const start = atNoon(values.day!)
  const [hours, minutes] = timeOf(values).split(':').map(Number)
  start.setHours(hours!, minutes)
  return datesOf(values.repetition, start, { withLastDay: false }).sort((one, other) => +one - +other)
}

/** Whether a message or form would be sent in the past. Forms are compared by day, without the time. */
const isSentInPast = (values: NewEventValues) => {
  if (values.kind === 'form') return values.day! < today()
  return values.kind === 'message' && datesFor(values)[0]! < new Date()
}

/** Returns the error texts of the form, by field. */
export const newEventFaults = (values: NewEventValues) => {
  const repetition =
    values.kind !== 'program' && repetitionFault(values.repetition, values.day, { withLastDay: false })
  return {
    day:
      (!values.day && t('modals.workoutModal.INVALIDDATE')) ||
      (!repetition && isSentInPast(values) && t('modals.newevent.ISPAST')),
    kind: isIncomplete(values) && t('modals.newevent.INCOMPLETE'),
    repetition,
  }
}

type Content = Partial<NewCalEvent> & Pick<NewCalEvent, 'type' | 'title'>

const contentOf: Record<Exclude<TaskKind, 'session' | 'program'>, (values: NewEventValues) => Content[]> = {
  workout: ({ workoutId }) => [workoutTask(workoutId!)],
  cardio: ({ cardio }) => [{ type: 'cardio', ...cardioTask(cardio) }],
  body: ({ body }) => bodyTasks(body),
  video: ({ video }) => [{ type: 'videoSession', ...videoTask(video) }],
  message: ({ message }) => [
    { type: 'programMsg', title: t('modals.newevent.MESSAGEPROGRAM'), ...messageTask(message) },
  ],
  form: ({ formId }) => [{ type: 'programForm', title: t('modals.newevent.FORMPROGRAM'), formId }],
}

/** Asks whether to add the program to the client's calendar. */
const confirmProgram = async ({ programId, day }: NewEventValues) => {
  const { name = '', weeksCounter = 0, nextProgram } = Programs.findOne(programId!) ?? {}
  const start = t('modals.multipleAsign.STARTSON', { day: formatDayInText(day!) })
  const next = Programs.findOne(nextProgram?.nextProgramId ?? '')
  const answer = await confirm({
    title: t('modals.multipleAsign.SURE', { name }),
    text: [weeksText(weeksCounter), start, next && t('clients.groups.NEXTPROGRAM', { name: next.name })]
      .filter(Boolean)
      .join('\n'),
    confirmLabel: t('modals.multipleAsign.ASSIGN'),
    harmless: true,
  })
  return answer === 'confirmed'
}

const addProgram = async (clientId: string, values: NewEventValues) => {
  if (!(await confirmProgram(values))) throw new Canceled()
  const { programId, day } = values
  const start = atNoon(day!)
  const program = { _id: programId! }
  await callQuietly(
    'addProgramToClient',
    program,
    clientId,
    user.value!._id,
    start,
    start.getTimezoneOffset(),
  )
}

/** Saves the event. For a repeated event, a single call creates all dates. */
export const saveEvents = async (clientId: string, values: NewEventValues): Promise<unknown> => {
  if (values.kind === 'program') return addProgram(clientId, values)
  const dates = datesFor(values)
  if (values.kind === 'session') {
    const session = { ...sessionTask(values.session), participants: [clientId], public: false, limit: 0 }
    return createSessions(session, dates)
  }
  const events = contentOf[values.kind](values).map(content => ({ ...content, clientId, completed: false }))
  return callQuietly(
    'addEventsOnDays',
    events,
    dates.map(date => ({ day: dayOf(date), date })),
  )
}

export const successText = (kind: TaskKind, clientId: string) => {
  const isArchived = !!Clients.findOne(clientId)?.subscriptionData.archived
  if (isArchived && (kind === 'message' || kind === 'form')) return t('modals.newevent.NOTSENT')
  return {
    workout: t('modals.newevent.PROGRAMWORKOUT'),
    cardio: t('modals.newevent.NEWCARDIOOK'),
    body: t('modals.newevent.NEWTASKOK'),
    session: t('modals.newevent.NEWSESSIONOK'),
    video: t('modals.newevent.NEWVIDEOOK'),
    message: t('modals.newevent.NEWPROGRAMESSTEXT'),
    form: t('modals.newevent.FORMOK'),
    program: t('modals.newevent.ASIGNPROGRAMOK'),
  }[kind]
}
