/**
 * Opens the dialogs of the agenda, most of them from any screen. What a dialog shows is stored in a ref of this file.
 */
import { shallowRef } from 'vue'
import { sessionKey } from '@/core/session'
import { atNoon, today, type Day } from '@/core/helpers/days'
import { openStandaloneDialog, openDialog } from '@/kit/dialogs'
import type { Choice } from '@/areas/sharing'
import type { AgendaKind } from '@/both/agendaKinds'
import type { AgendaItemRef } from './agendaItem'
import type { Change } from './moving/moving'
import type { ShownItem } from './overview/shownItems'

declare module '@/kit/dialogs' {
  interface Dialogs {
    addImgToEventModal: true
    addParticipantsToEventModal: true
    filterAgendaModal: true
    filterSessionsModal: true
    moveAgendaEvent: true
    newSessionModalId: true
    newEventModalPt: true
    professionalDayTasks: true
    viewEventModalPt: true
  }
}

export const openedItem = shallowRef<AgendaItemRef>()

/** Opens an item of the agenda in a dialog, from any screen. */
export const openAgendaItem = ({ _id, type }: AgendaItemRef) => {
  openedItem.value = { _id, type }
  void openStandaloneDialog('viewEventModalPt', () => import('./items/viewEventModalPt.vue'))
}

/** The default day and start of a new item. The time is HH:mm. */
export const selectedDate = sessionKey<Date>('selected-date')
export const selectedHour = sessionKey<string>('selectedHour')
/** The default end as HH:mm, if a period was selected on the calendar. */
export const selectedEnd = sessionKey<string>('selectedEnd')
/** The user clicked on the all-day row of the calendar: the new item lasts all day, if its kind can. */
export const selectedAllDay = sessionKey<boolean>('selectedAllDay')

export const forgetMarkedTime = () => {
  selectedHour.clear()
  selectedEnd.clear()
}

/** Asks for the kind of a new item on the given day. `time` is HH:mm or 'allDay'. */
export const openNewItem = (day: Day = today(), time?: string, end?: string) => {
  const isAllDay = time === 'allDay'
  selectedDate.set(atNoon(day))
  selectedHour.set(isAllDay ? undefined : time)
  selectedEnd.set(end)
  selectedAllDay.set(isAllDay)
  void openStandaloneDialog('newEventModalPt', () => import('./items/newEventModalPt.vue'))
}

export interface DayTasks {
  day: Day
  /** A function, so that the open list follows changes. */
  items: () => ShownItem[]
}
export const dayTasks = shallowRef<DayTasks>()

/** Lists the items of one day. */
export const openDayTasks = (opened: DayTasks) => {
  dayTasks.value = opened
  void openStandaloneDialog('professionalDayTasks', () => import('./overview/professionalDayTasks.vue'))
}

export interface Moving {
  change: Change
  /** Moves a dragged entry back to its stored position. */
  undo?: () => void
}
export const moving = shallowRef<Moving>()

export const openMove = (opened: Moving) => {
  moving.value = opened
  void openStandaloneDialog('moveAgendaEvent', () => import('./moving/moveAgendaEvent.vue'))
}

export const openAgendaFilter = () => openDialog('filterAgendaModal')
export const openSessionsFilter = () => openDialog('filterSessionsModal')

export interface ImageChoice {
  /** The path of a built-in picture, or the id of a file. */
  image?: string
  choose: (image: string) => void
}
export const imageChoice = shallowRef<ImageChoice>()

/** Lets the user choose or upload a picture for a session or an offer. */
export const openEventImage = (opened: ImageChoice) => {
  imageChoice.value = opened
  void openStandaloneDialog('addImgToEventModal', () => import('./items/addImgToEventModal.vue'))
}

/** Creates a session in a single dialog instead of the form with steps. Its default day is the one chosen last. */
export const openNewSession = () =>
  openStandaloneDialog('newSessionModalId', () => import('./sessions/newSessionModal.vue'))

/** What the dialog for participants chooses: clients, or team members by their professional ids. */
export type ParticipantChoice = {
  type: Exclude<AgendaKind, 'privateEvent'>
  /** The professional id of the owner. */
  owner: string
} & (
  | { of: 'clients'; chosen: Choice; save: (chosen: Choice) => void }
  | { of: 'team'; chosen: readonly string[]; save: (chosen: string[]) => void }
)
export const participantChoice = shallowRef<ParticipantChoice>()

/** Opens the dialog that chooses participants. `sentParticipants` converts chosen clients for a call to the server. */
export const openParticipants = (opened: ParticipantChoice) => {
  participantChoice.value = opened
  void openStandaloneDialog(
    'addParticipantsToEventModal',
    () => import('./participants/addParticipantsToEventModal.vue'),
  )
}
