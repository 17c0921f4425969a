import { shallowRef } from 'vue'
import { sessionKey } from '@/core/session'
import { atNoon, today, type Day } from '@/core/helpers/days'
import { openBeside, openDialog } from '@/kit/dialogs'
import type { AgendaItemRef } from './items'
import type { Change } from './moving'
import type { ShownItem } from './shownItems'

declare module '@/kit/dialogs' {
  interface Dialogs {
    filterAgendaModal: true
    filterSessionsModal: true
    moveAgendaEvent: true
    newEventModalPt: true
    professionalDayTasks: true
    viewEventModalPt: true
  }
}

export const openedItem = shallowRef<AgendaItemRef>()

/** Shows one item of the agenda; no screen has to hold anything for it. */
export const openAgendaItem = ({ _id, type }: AgendaItemRef) => {
  openedItem.value = { _id, type }
  void openBeside('viewEventModalPt', () => import('./viewEventModalPt.vue'))
}

/** Where a new item begins unless somebody says otherwise: its day, and its time as HH:mm. */
export const selectedDate = sessionKey<Date>('selected-date')
export const selectedHour = sessionKey<string>('selectedHour')

/** Offers the kinds of new items for a day. */
export const openNewItem = (day: Day = today(), hour?: string) => {
  selectedDate.set(atNoon(day))
  selectedHour.set(hour)
  void openBeside('newEventModalPt', () => import('./newEventModalPt.vue'))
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
  void openBeside('professionalDayTasks', () => import('./professionalDayTasks.vue'))
}

export interface Moving {
  change: Change
  /** Puts everything back to where it is stored. */
  undo: () => void
}
export const moving = shallowRef<Moving>()

export const openMove = (opened: Moving) => {
  moving.value = opened
  openDialog('moveAgendaEvent')
}

export const openAgendaFilter = () => openDialog('filterAgendaModal')
export const openSessionsFilter = () => openDialog('filterSessionsModal')
