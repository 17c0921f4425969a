import type { MethodResult } from '@/both/contract'
import type { GridTexts } from '@/kit/grid/columns'
import { t, type TextKey } from '@/i18n'

const USES: Record<string, TextKey> = {
  apps: 'clients.tags.APPS',
  subscriptionPlans: 'clients.tags.SUSCRAUTO',
  addons: 'clients.tags.PAYAUTO',
  communityGroups: 'clients.tags.GROUPS',
  programs: 'clients.tags.PROGRAMS',
  plannedPosts: 'clients.tags.PLANNED',
  documents: 'clients.tags.DOCUMENTS',
  videoSessions: 'clients.tags.VIDEOS',
  appointments: 'clients.tags.OFFERS',
  liveSessions: 'clients.tags.SESSIONS',
}
const MOST_NAMES = 5
const joinNames = (names: readonly string[]) =>
  [...names.slice(0, MOST_NAMES), ...(names.length > MOST_NAMES ? ['…'] : [])].join(', ')

/** Returns the question before a tag is deleted, with one line for each place where the tag is used. */
export const deletionText = (name: string, uses: MethodResult<'allItemsTags'>, clients: number) => {
  const lines = uses.flatMap(({ type, count, names }) =>
    USES[type] ? [`${t(USES[type], { count })} (${joinNames(names)})`] : [],
  )
  if (clients) lines.push(t('clients.tags.CLIENTS', { count: clients }))
  const list = (lines.length > 1 ? lines.map(line => `• ${line}`) : lines).join('\n')
  const question = clients || !uses.length ? t('clients.tags.AREYOUSURE', { name }) : ''
  return [list, t('clients.tags.LINKS'), question].filter(Boolean).join('\n\n')
}

export const gridTexts = (): Partial<GridTexts> => ({
  search: t('clients.tags.SEARCH'),
  noResults: t('clients.table.NORESULTS'),
  all: t('clients.table.ALL'),
})
