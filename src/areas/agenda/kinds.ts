import type { AgendaKind } from '@/both/agendaKinds'
import type { IconName } from '@/kit/icons'

interface Kind {
  /** Entries on the agenda have a light tint of this color as their background. */
  color: string
  icon: IconName
}

export const KINDS: Record<AgendaKind, Kind> = {
  liveSession: { color: 'var(--type-color)', icon: 'misc-videocamera-outline-2' },
  calEventProf: { color: '#2fb4c1', icon: 'misc-meeting' },
  reminder: { color: '#6f92dd', icon: 'misc-flag' },
  privateEvent: { color: '#e3606a', icon: 'misc-lock' },
}
/** The color of meetings that last the whole day. */
export const ALL_DAY_MEETING_COLOR = '#ad1456'

export const iconOf = (type: AgendaKind, sessionType?: string) =>
  sessionType === 'face2face' && type === 'liveSession' ? 'misc-location' : KINDS[type].icon
