import { t } from '@/i18n'

export const kindOptions = () => [
  { value: 'liveSession' as const, label: t('generalwords.SESSIONS') },
  { value: 'calEventProf' as const, label: t('generalwords.MEETINGS') },
  { value: 'reminder' as const, label: t('generalwords.REMINDERS') },
  { value: 'privateEvent' as const, label: t('generalwords.PRIVATEEVENTS') },
]
export const modeOptions = () => [
  { value: 'presential' as const, label: t('dashboard.nexttasks.PRESENTIAL') },
  { value: 'online' as const, label: t('dashboard.nexttasks.ONLINE') },
]
export const sourceOptions = () => [
  { value: 'session' as const, label: t('modals.filter.VIDEOUPLOADED') },
  { value: 'live' as const, label: t('dashboard.professionalplan.LIVE') },
]
export const bookableOptions = () => [
  { value: 'reservable' as const, label: t('singupform.YES') },
  { value: 'no-reservable' as const, label: t('singupform.NO') },
  { value: 'tags' as const, label: t('modals.filter.ONLYTAGS') },
]
export const yesOrNo = () => [
  { value: true, label: t('singupform.YES') },
  { value: false, label: t('singupform.NO') },
]
export const spaceOptions = () => [
  { value: true, label: t('clients.tableclients.AVAILABLESPOTS') },
  { value: false, label: t('checkoutNoVacancies.NOPLACES') },
]
