import { shallowRef } from 'vue'
import { sessionKey } from '@/core/session'
import { atNoon, today, type Day } from '@/core/helpers/days'
import { openBeside, openDialog } from '@/kit/dialogs'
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

/** Shows one item of the agenda; no screen has to hold anything for it. */
export const openAgendaItem = ({ _id, type }: AgendaItemRef) => {
  openedItem.value = { _id, type }
  void openBeside('viewEventModalPt', () => import('./items/viewEventModalPt.vue'))
}

/** Where a new item begins unless somebody says otherwise: its day, and its time as HH:mm. */
export const selectedDate = sessionKey<Date>('selected-date')
export const selectedHour = sessionKey<string>('selectedHour')
/** When it ends, where that was marked, too. */
export const selectedEnd = sessionKey<string>('selectedEnd')
/** Chosen above the hours: what can takes the whole day. */
export const selectedAllDay = sessionKey<boolean>('selectedAllDay')

export const forgetMarkedTime = () => {
  selectedHour.clear()
  selectedEnd.clear()
}

/** Offers the kinds of new items for a day. */
export const openNewItem = (day: Day = today(), time?: string, end?: string) => {
  const isAllDay = time === 'allDay'
  selectedDate.set(atNoon(day))
  selectedHour.set(isAllDay ? undefined : time)
  selectedEnd.set(end)
  selectedAllDay.set(isAllDay)
  void openBeside('newEventModalPt', () => import('./items/newEventModalPt.vue'))
}

export interface DayTasks {
  day: Day
  /** Read again whenever something changes. */
  items: () => ShownItem[]
}
export const dayTasks = shallowRef<DayTasks>()

/** Lists what stands on one day. */
export const openDayTasks = (opened: DayTasks) => {
  dayTasks.value = opened
  void openBeside('professionalDayTasks', () => import('./overview/professionalDayTasks.vue'))
}

export interface Moving {
  change: Change
  /** Puts a dragged entry back to where it is stored. */
  undo?: () => void
}
export const moving = shallowRef<Moving>()

export const openMove = (opened: Moving) => {
  moving.value = opened
  void openBeside('moveAgendaEvent', () => import('./moving/moveAgendaEvent.vue'))
}

export const openAgendaFilter = () => openDialog('filterAgendaModal')
export const openSessionsFilter = () => openDialog('filterSessionsModal')

export interface ImageChoice {
  /** A built-in picture, or the id of a file. */
  image?: string
  choose: (image: string) => void
}
export const imageChoice = shallowRef<ImageChoice>()

/** Lets people choose, or upload, the picture of a session or of an offer. */
export const openEventImage = (opened: ImageChoice) => {
  imageChoice.value = opened
  void openBeside('addImgToEventModal', () => import('./items/addImgToEventModal.vue'))
}

/** Makes a session at once, with everything on one page. It begins on the day that was chosen last. */
export const openNewSession = () =>
  openBeside('newSessionModalId', () => import('./sessions/newSessionModal.vue'))

/** Clients, or the professional ids of colleagues. */
export type ParticipantChoice = {
  type: Exclude<AgendaKind, 'privateEvent'>
  /** Whose item it is. */
  owner: string
} & (
  | { of: 'clients'; chosen: Choice; save: (chosen: Choice) => void }
  | { of: 'team'; chosen: readonly string[]; save: (chosen: string[]) => void }
)
export const participantChoice = shallowRef<ParticipantChoice>()

/** Lets people choose who takes part in something on the agenda; `sentParticipants` makes of clients what calls take. */
export const openParticipants = (opened: ParticipantChoice) => {
  participantChoice.value = opened
  void openBeside(
    'addParticipantsToEventModal',
    () => import('./participants/addParticipantsToEventModal.vue'),
  )
}
