import { t } from '@/i18n'

export const peopleCount = (count: number) =>
  count === 1 ? t('clients.groups.COUNTONE') : t('clients.groups.COUNT', { count })
