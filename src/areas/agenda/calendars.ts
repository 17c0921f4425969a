import { computed } from 'vue'
import { fullName } from '@/both/people'
import { sessionKey } from '@/core/session'
import { permissions, professional, teamCollaborators, teamProfessional } from '@/core/whoAmI'
import { t } from '@/i18n'
import type { CalendarView } from '@/kit/calendar'

/** The ids of the team members whose calendars the agenda shows. Undefined: only the user's own calendar. */
export const calColsSelect = sessionKey<string[]>('calColsSelect')
/** The last view of the agenda: month, week, day or list. Stored on this device for each account. */
export const agendaModeView = sessionKey<CalendarView>('agendaModeView', { keep: 'account' })

export const ownCalendar = computed(() => (professional.value ? [professional.value._id] : []))
export const shownCalendars = computed(() => calColsSelect.value ?? ownCalendar.value)

/** The members of the team: the user first, the owner of the team last. */
export const team = computed(() => {
  const all = [professional.value, ...(teamCollaborators.value ?? []), teamProfessional.value]
  return [...new Map(all.flatMap(member => (member ? [[member._id, member] as const] : []))).values()]
})
export const memberWith = (id: string) => team.value.find(({ _id }) => _id === id)

/**
 * The calendars that the user can choose. Collaborators can only choose other calendars if the owner of the team
 * permits this.
 */
export const calendarOptions = computed(() => {
  const [own, ...others] = team.value
  if (!own) return []
  const visible = permissions.value.calendarCols ? others : []
  return [
    { value: own._id, label: t('dashboard.professionalplan.CALENDAR') },
    ...visible.map(member => ({ value: member._id, label: fullName(member) })),
  ]
})

/** The name of the chosen calendar. If several calendars are chosen, a text that says so. */
export const filterTitle = computed(() => {
  const [first, ...more] = shownCalendars.value
  if (!first) return t('modals.editclientprofile.SELECTFILTER')
  if (more.length) return t('dashboard.professionalplan.MULTIPLECALENDARS')
  return calendarOptions.value.find(({ value }) => value === first)?.label ?? ''
})
