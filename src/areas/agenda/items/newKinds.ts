import { permissions } from '@/core/whoAmI'
import { t } from '@/i18n'

/** What can be put on the agenda, and whom it is for. */
export const newKinds = () => [
  ...(permissions.value.accessSessions
    ? [
        {
          type: 'liveSession' as const,
          name: t('modals.newevent.SESSION'),
          whom: t('generalwords.WITHCLIENTS'),
        },
      ]
    : []),
  {
    type: 'calEventProf' as const,
    name: t('modals.newevent.TEAMMEETING'),
    whom: t('generalwords.WITHMYTEAM'),
  },
  { type: 'privateEvent' as const, name: t('modals.newevent.PRIVATE'), whom: t('generalwords.JUSTME') },
  { type: 'reminder' as const, name: t('modals.newevent.REMINDER'), whom: '' },
]
