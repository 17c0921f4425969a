import type { IconName } from '@/kit/icons'
import { t } from '@/i18n'
import type { NewItemType } from './openers'

/** The kinds of library items that can be shared with a group. */
export const itemTypes = (): { type: NewItemType; id: string; label: string; icon: IconName }[] => [
  {
    type: 'program',
    id: 'addProgramBtnMobile',
    label: t('clients.groups.PROGRAM'),
    icon: 'misc-calendar-2',
  },
  {
    type: 'workout',
    id: 'addWorkoutBtnMobile',
    label: t('clients.groups.WORKOUT'),
    icon: 'fitness-dumbell',
  },
  {
    type: 'videoSession',
    id: 'addVideoSessionBtnMobile',
    label: t('clients.groups.VIDEOSESS'),
    icon: 'misc-videocamera-outline-1',
  },
]
