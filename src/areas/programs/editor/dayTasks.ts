import type { DayTask, DayTaskOf } from '@/both/contract/programs'
import {
  bodyTasks,
  cardioTask,
  cardioValues,
  messageTask,
  messageValues,
  sessionTask,
  sessionValues,
  taskValues,
  videoAt,
  videoTask,
  videoValues,
  workoutTask,
  type TaskKind,
  type TaskValues,
} from '@/areas/tasks'
import { copy } from '@/both/frozen'
import { randomId } from '@/both/ids'
import { professional } from '@/core/whoAmI'
import { t } from '@/i18n'

type NewTask = DayTask extends infer Task
  ? Task extends DayTask
    ? Omit<Task, 'id' | 'updatedAt'>
    : never
  : never

const endOf = ({ date, duration }: DayTaskOf<'liveSession'>['session']) => {
  const [hours, minutes] = date.split(':').map(Number)
  const end = hours! * 60 + minutes! + duration
  return [Math.floor(end / 60) % 24, end % 60].map(part => String(part).padStart(2, '0')).join(':')
}

/** Returns the video of a session. Some sessions store only the address of their video. */
const videoOf = ({ video, joinURL }: DayTaskOf<'liveSession'>['session']) => video ?? videoAt(joinURL)

const sessionOf = ({ session }: DayTaskOf<'liveSession'>) => ({
  ...sessionValues(),
  title: session.title,
  details: session.details ?? '',
  type: session.categorySession,
  from: session.date,
  until: endOf(session),
  sessionType: session.sessionType,
  ...(session.source === 'session'
    ? { source: 'session' as const, video: videoOf(session) }
    : { url: session.joinURL ?? '' }),
})

/** Returns the values of the form in `dayTaskModal.vue` for a task that is already on a day. */
export const valuesOf = (task: DayTask): TaskValues => {
  const values = taskValues()
  switch (task.type) {
    case 'cardio':
      return { ...values, kind: 'cardio', cardio: cardioValues(task) }
    case 'programMsg':
      return { ...values, kind: 'message', message: messageValues(task, Number(task.time)) }
    case 'programForm':
      return { ...values, kind: 'form', formId: task.formId }
    case 'videoSession':
      return { ...values, kind: 'video', video: videoValues(task.video) }
    case 'liveSession':
      return { ...values, kind: 'session', session: sessionOf(task) }
    // These tasks open in another dialog, or have nothing to edit.
    case 'workout':
    case 'bodyStats':
    case 'bodyPhoto':
    case 'nextProgramStart':
    case 'archiveClient':
      return values
  }
}

const creationFields = () => ({ removed: false, createtAt: new Date(), updatedAt: new Date() })

const TASK_CREATORS: Record<Exclude<TaskKind, 'program'>, (values: TaskValues) => NewTask[]> = {
  workout: ({ workoutId }) => [workoutTask(workoutId!)],
  cardio: ({ cardio }) => [{ type: 'cardio', ...cardioTask(cardio) }],
  body: ({ body }) => bodyTasks(body),
  session({ session }) {
    const { url: joinURL, sessionSource: source, ...content } = sessionTask(session)
    const newSession = {
      ...content,
      ...creationFields(),
      owner: professional.value?._id,
      date: session.from,
      ...(joinURL !== undefined && { joinURL, source }),
      ...(source === 'session' && session.video!._id !== joinURL && { video: copy(session.video) }),
    }
    return [{ type: 'liveSession', title: newSession.title, session: newSession }]
  },
  video({ video }) {
    const { notes, ...content } = videoTask(video)
    const type = 'videoSession'
    const newVideo = {
      ...content,
      type,
      professionalId: professional.value?._id,
      completed: false,
    } as const
    return [
      { type, title: content.title, video: { ...newVideo, ...creationFields(), ...(notes && { notes }) } },
    ]
  },
  message: ({ message }) => [
    {
      type: 'programMsg',
      title: t('modals.newevent.MESSAGEPROGRAM'),
      time: message.hour,
      ...messageTask(message),
    },
  ],
  form: ({ formId }) => [
    { type: 'programForm', title: t('modals.newevent.FORMPROGRAM'), formId: formId!, time: '12' },
  ],
}

/** Returns the tasks for the values of the form. `id` is the id of the task that the user has changed, if any. */
export const tasksOf = (values: TaskValues, id?: string) =>
  TASK_CREATORS[values.kind as Exclude<TaskKind, 'program'>](values).map(
    task => ({ ...task, id: id ?? randomId(), updatedAt: new Date() }) as DayTask,
  )
