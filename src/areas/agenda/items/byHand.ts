import { fullName } from '@/both/people'
import { callQuietly } from '@/core/connection'
import { t } from '@/i18n'

/** Names whom no mail reaches yet: they hear of a session by their trainer alone. Empty where all get theirs. */
export const byHandText = async (clientsIds: readonly string[]) => {
  const found = await callQuietly('getParticipantsEvent', { clientsIds: [...clientsIds] }).catch(() => [])
  const names = found.filter(({ getsNoMail }) => getsNoMail).map(fullName)
  return names.length ? ` ${t('modals.newevent.TELLBYHAND', { names: names.join(', ') })}` : ''
}
