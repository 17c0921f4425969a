import { namesText } from '@/areas/sharing'
import type { MethodArgs } from '@/both/contract'
import { callQuietly } from '@/core/connection'
import { t } from '@/i18n'

/** Whoever reads it has to know all whom to tell. */
const MOST_NAMES = 50

export type Concerned = MethodArgs<'clientsWithoutMail'>[0]

/** Names whom no mail reaches yet: they hear of a session by their trainer alone. Empty where all get theirs. */
export const byHandText = async (concerned: Concerned) => {
  const { clientsIds = [], sessionIds = [] } = concerned
  if (!clientsIds.length && !sessionIds.length) return ''
  const found = await callQuietly('clientsWithoutMail', concerned).catch(() => [])
  const names = namesText(found.length, found, MOST_NAMES)
  return names && ` ${t('modals.newevent.TELLBYHAND', { names })}`
}
