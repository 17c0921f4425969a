import { t } from '@/i18n'
import type { ContentOwner } from './groupValues'

const PUBLISHERS = {
  professional: 'JUSTYOU',
  cols: 'YOUANDCOL',
  clients: 'YOUANDCLI',
  all: 'PTSANDCLIENTS',
} as const

export const publishersText = (who: ContentOwner = 'all') =>
  t(`modals.createcommunitygroups.${PUBLISHERS[who]}`)
export const publisherOptions = () =>
  (Object.keys(PUBLISHERS) as ContentOwner[]).map(value => ({ value, label: publishersText(value) }))

export const resultsText = (areShown?: boolean) =>
  t(areShown ? 'modals.createcommunitygroups.ITSOK' : 'modals.createcommunitygroups.ITSNTOK')
export const resultsOptions = () => [true, false].map(value => ({ value, label: resultsText(value) }))
