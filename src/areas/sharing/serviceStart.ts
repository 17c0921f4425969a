import type { Client } from '@/both/contract/clients'
import { fullName } from '@/both/people'
import { callQuietly } from '@/core/connection'
import { isRole } from '@/core/whoAmI'
import { t } from '@/i18n'
import { series } from '@/kit/actions'
import { askAndDo } from '@/kit/messages'
import { peopleText } from './choice'

/** The period that is paid counts from the day on which the service begins. */
export const waitsForService = ({
  status,
  planActive,
}: Pick<Client['subscriptionData'], 'status' | 'planActive'>) => status === 'active' && planActive === false

/** Whoever plans a whole month before it begins has said so once. */
const laterFor = new Set<string>()

const questionFor = (waiting: readonly Client[]) => {
  const names = waiting.map(fullName)
  if (names.length === 1) return t('modals.newevent.INITPAYCLIENT', { name: names[0]! })
  return `${peopleText(names.length, names)}\n${t('modals.newevent.INITPAYCLIENTS')}`
}

/** Once clients have been given something to do: some may have paid, and wait for the service. */
export const offerToInitiateService = async (clients: readonly Client[]) => {
  const waiting = clients.filter(
    ({ _id, subscriptionData }) => waitsForService(subscriptionData) && !laterFor.has(_id),
  )
  if (!isRole('professional') || !waiting.length) return
  for (const { _id } of waiting) laterFor.add(_id)
  await askAndDo({
    icon: 'info',
    title: t('modals.newevent.NOACTIVE'),
    text: questionFor(waiting),
    harmless: true,
    confirmLabel: t('modals.newevent.YESINIT'),
    action: () =>
      series(
        waiting.map(
          ({ _id }) =>
            () =>
              callQuietly('stripeInitiateService', _id),
        ),
      ),
    success: { title: t('profactivate.PERFECT'), text: t('modals.newevent.INITPLANOK') },
  })
}
