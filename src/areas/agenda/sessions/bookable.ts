import { computed } from 'vue'
import { useMeantClients, type Choice } from '@/areas/sharing'
import { t } from '@/i18n'
import { callQuietly } from '@/core/connection'
import { confirm } from '@/kit/messages'
import { sentParticipants } from '../participants/participants'

/** Who can book a session by themselves, and on which terms. */
export interface Bookable {
  /** None, all clients, or those with tags. */
  bookableBy: 'false' | 'true' | 'trueTag'
  /** Their ids. */
  tags: string[]
  tagsLogic: 'and' | 'or'
  /** How many places there are, as typed. */
  limit: string
  /** The stored session has as many places as are wanted, and may keep that. */
  isUnlimited?: boolean
  useVoucher: boolean
}

export const NOT_BOOKABLE: Bookable = {
  bookableBy: 'false',
  tags: [],
  tagsLogic: 'or',
  limit: '',
  useVoucher: false,
}

export const isBookable = ({ bookableBy }: Bookable) => bookableBy !== 'false'

const isLimitRight = ({ limit, isUnlimited }: Bookable) =>
  /^[1-9]\d*$/.test(limit.trim()) || (!!isUnlimited && /^0*$/.test(limit.trim()))

export const bookableFaults = (terms: Bookable) => ({
  limit: isBookable(terms) && !isLimitRight(terms) && t('modals.newsession.NOLIMIT'),
  tags: terms.bookableBy === 'trueTag' && !terms.tags.length && t('modals.multipleAsign.NOTAGSTEXT'),
})

/** What a session keeps of it. */
export const termsOf = (terms: Bookable) => ({
  public: isBookable(terms),
  limit: isBookable(terms) ? Number(terms.limit) : '',
  useVoucher: isBookable(terms) && terms.useVoucher,
})
export const audienceOf = ({ bookableBy, tags, tagsLogic }: Bookable) => ({
  _tagsSelected: bookableBy === 'trueTag' ? tags : ('public' as const),
  _tagsLogic: tagsLogic,
})

interface Charged {
  /** Of a session that is changed. */
  _id?: string
  terms: Bookable
  participants: Choice
  date: Date
  categorySession: { _id: string }
}
/** Who has no voucher takes part all the same, and pays nothing: whoever saves that has read their names. */
export const mayGoUnpaid = async ({ terms, participants, ...session }: Charged) => {
  if (!termsOf(terms).useVoucher || !session.categorySession._id) return true
  const { count, names } = await callQuietly('clientsWithoutVoucher', {
    ...sentParticipants(participants),
    ...session,
  })
  if (!count) return true
  const others = count - names.length
  const answer = await confirm({
    title: t('modals.newsession.UNPAIDTITLE'),
    text: t('modals.newsession.UNPAIDTEXT', {
      names: [...names, ...(others ? [t('modals.newsession.UNPAIDMORE', { count: others })] : [])].join(', '),
    }),
    confirmLabel: t('modals.newsession.MANYOK'),
    harmless: true,
  })
  return answer === 'confirmed'
}

/** A session can hold more participants than it has places, but nobody makes one without knowing it. */
export const usePlaces = (values: () => { terms: Bookable; participants: Choice }) => {
  const { count } = useMeantClients(() => values().participants)
  const limit = computed(() => (isBookable(values().terms) && Number(values().terms.limit)) || Infinity)
  const isOverLimit = computed(() => count.value > limit.value)
  const mayExceed = async () =>
    !isOverLimit.value ||
    (await confirm({
      title: t('modals.newsession.MANYTITLE'),
      text: t('modals.newsession.MANYTEXT', { count: count.value, limit: limit.value }),
      confirmLabel: t('modals.newsession.MANYOK'),
      harmless: true,
    })) === 'confirmed'
  return { isOverLimit, mayExceed }
}
