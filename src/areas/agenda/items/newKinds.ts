import { permissions } from '@/core/whoAmI'
import { t } from '@/i18n'

/** Returns the kinds of items that the user may create. `audience` says who takes part. */
export const newKinds = () => [
  ...(permissions.value.accessSessions
    ? [
        {
          type: 'liveSession' as const,
          name: t('modals.newevent.SESSION'),
          audience: t('generalwords.WITHCLIENTS'),
        },
      ]
    : []),
  {
    type: 'calEventProf' as const,
    name: t('modals.newevent.TEAMMEETING'),
    audience: t('generalwords.WITHMYTEAM'),
  },
  { type: 'privateEvent' as const, name: t('modals.newevent.PRIVATE'), audience: t('generalwords.JUSTME') },
  { type: 'reminder' as const, name: t('modals.newevent.REMINDER'), audience: '' },
]
