/**
 * Opens the dialogs of the agenda. Most dialogs can be opened from any screen. The refs in this file contain the data
 * that the dialogs show.
 */
import { shallowRef } from 'vue'
import { sessionKey } from '@/core/session'
import { atNoon, today, type Day } from '@/core/helpers/days'
import { openStandaloneDialog, openDialog } from '@/kit/dialogs'
import type { PeopleSelection } from '@/areas/sharing'
import type { AgendaKind } from '@/both/agendaKinds'
import type { AgendaItemRef } from './agendaItem'
import type { ItemChange } from './moving/moving'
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

/** The day that a new item gets by default. */
export const selectedDate = sessionKey<Date>('selected-date')
/** The default start of a new item as HH:mm. */
export const selectedHour = sessionKey<string>('selectedHour')
/** The default end of a new item as HH:mm. Only set if the user has selected a period on the calendar. */
export const selectedEnd = sessionKey<string>('selectedEnd')
/**
 * Whether a new item lasts all day, if its kind allows this. Set if the user has clicked the all-day row of the
 * calendar.
 */
export const selectedAllDay = sessionKey<boolean>('selectedAllDay')

/** Clears the default day and times after an item was created. */
export const clearSelectedTime = () => {
  selectedDate.clear()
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
  /** A function, so that the open dialog shows changes of the items. */
  items: () => ShownItem[]
}
export const dayTasks = shallowRef<DayTasks>()

/** Lists the items of one day in a dialog. */
export const openDayTasks = (opened: DayTasks) => {
  dayTasks.value = opened
  void openStandaloneDialog('professionalDayTasks', () => import('./overview/professionalDayTasks.vue'))
}

export interface MoveRequest {
  change: ItemChange
  /** Moves the dragged entry back to its stored position. */
  undo?: () => void
}
export const moveRequest = shallowRef<MoveRequest>()

/** Opens the dialog that asks what to do with a moved item. */
export const openMoveDialog = (opened: MoveRequest) => {
  moveRequest.value = opened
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

/** Lets the user choose or upload a picture for a session or an appointment offer. */
export const openEventImage = (opened: ImageChoice) => {
  imageChoice.value = opened
  void openStandaloneDialog('addImgToEventModal', () => import('./items/addImgToEventModal.vue'))
}

/** Opens a dialog with a short form for a new session. The default day is `selectedDate`. */
export const openNewSession = () =>
  openStandaloneDialog('newSessionModalId', () => import('./sessions/newSessionModal.vue'))

/** The data for the dialog that chooses participants: either clients, or team members by their professional ids. */
export type ParticipantChoice = {
  type: Exclude<AgendaKind, 'privateEvent'>
  /** The professional id of the owner. */
  owner: string
} & (
  | { of: 'clients'; chosen: PeopleSelection; save: (chosen: PeopleSelection) => void }
  | { of: 'team'; chosen: readonly string[]; save: (chosen: string[]) => void }
)
export const participantChoice = shallowRef<ParticipantChoice>()

/** Opens the dialog that chooses participants. Use `sentParticipants` to send the chosen clients to the server. */
export const openParticipants = (opened: ParticipantChoice) => {
  participantChoice.value = opened
  void openStandaloneDialog(
    'addParticipantsToEventModal',
    () => import('./participants/addParticipantsToEventModal.vue'),
  )
}
