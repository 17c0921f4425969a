import { waitsForService } from '@/both/clientSubscription'
import { fullName } from '@/both/people'
import { Clients } from '@/collections'
import { callQuietly, whileAtHand } from '@/core/connection'
import { isRole } from '@/core/whoAmI'
import { t } from '@/i18n'
import { series } from '@/kit/actions'
import { askAndDo } from '@/kit/messages'
import { NOBODY, peopleText, type Choice } from './choice'
import { clientFilter } from './meantClients'

/** So many services at most are begun at once. */
const MOST = 1000

const waitingOf = async ({ by, allBut, people, tags, andOr }: Choice, lookedAfter: boolean) => {
  const isByTags = by === 'tags'
  if (isByTags ? !tags.length : !allBut && !people.length) return []
  const filter = { ...clientFilter(lookedAfter), status: ['pending' as const] }
  const named = new Set(people.map(({ _id }) => _id))
  return whileAtHand(
    'clientsAssigned',
    isByTags ? [MOST, '', [...tags], andOr, filter] : [MOST, '', null, null, filter],
    pending =>
      pending
        .find(Clients)
        .filter(({ subscriptionData }) => waitsForService(subscriptionData))
        .filter(({ _id }) => isByTags || named.has(_id) !== allBut),
  )
}

/** Whoever plans a whole month before it begins has said so once. */
const laterFor = new Set<string>()

const questionFor = (names: readonly string[]) =>
  names.length === 1
    ? t('modals.newevent.INITPAYCLIENT', { name: names[0]! })
    : `${peopleText(names.length, names)}\n${t('modals.newevent.INITPAYCLIENTS')}`

/** Once clients, or those with these ids, have been given something to do: some may have paid, and wait for the service. */
export const offerToInitiateService = async (given: Choice | readonly string[], lookedAfter = false) => {
  if (!isRole('professional')) return
  const choice = 'by' in given ? given : { ...NOBODY, people: given.map(_id => ({ _id, name: '' })) }
  // Without a line it is asked with the next thing that is planned.
  const found = await waitingOf(choice, lookedAfter).catch(() => [])
  const waiting = found.filter(({ _id }) => !laterFor.has(_id))
  if (!waiting.length) return
  for (const { _id } of waiting) laterFor.add(_id)
  await askAndDo({
    icon: 'info',
    title: t('modals.newevent.NOACTIVE'),
    text: questionFor(waiting.map(fullName)),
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
