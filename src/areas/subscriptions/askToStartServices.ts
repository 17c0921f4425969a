import { peopleText } from '@/areas/sharing'
import type { Client } from '@/both/contract/clients'
import { fullName } from '@/both/people'
import { callQuietly } from '@/core/connection'
import { t } from '@/i18n'
import { series } from '@/kit/actions'
import { askAndDo } from '@/kit/messages'

const questionFor = (names: readonly string[]) =>
  names.length === 1
    ? t('modals.newevent.INITPAYCLIENT', { name: names[0]! })
    : `${peopleText(names.length, names)}\n${t('modals.newevent.INITPAYCLIENTS')}`

/**
 * Asks the owner of the team whether to start the services for which the clients in `waiting` have paid. After a "no",
 * does not ask about these clients again.
 */
export const askToStartServices = async (waiting: readonly Client[]) => {
  const ids = waiting.map(({ _id }) => _id)
  const isBegun = await askAndDo({
    icon: 'info',
    title: t('modals.newevent.NOACTIVE'),
    text: questionFor(waiting.map(fullName)),
    harmless: true,
    confirmLabel: t('modals.newevent.YESINIT'),
    action: () => series(ids.map(id => () => callQuietly('stripeInitiateService', id))),
    success: { title: t('profactivate.PERFECT'), text: t('modals.newevent.INITPLANOK') },
  })
  if (!isBegun) await callQuietly('leaveServicesWaiting', ids)
}
