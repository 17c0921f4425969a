import { computed } from 'vue'
import { namesText, useMeantClients, type Choice } from '@/areas/sharing'
import type { MethodArgs } from '@/both/contract'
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
  /** Of a stored session, and of its copy: what is only closed for bookings keeps that. */
  kept?: Pick<Bookable, 'limit' | 'useVoucher'>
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

/** Whoever takes part in a session pays for it, also where nobody books by themselves. */
export const canUseVouchers = (terms: Bookable) => isBookable(terms) || !!terms.kept?.useVoucher

/** What a session keeps of it. */
export const termsOf = (terms: Bookable) => {
  const { limit = '' } = isBookable(terms) ? terms : (terms.kept ?? {})
  return {
    public: isBookable(terms),
    limit: Number(limit) || '',
    useVoucher: canUseVouchers(terms) && terms.useVoucher,
  }
}
export const audienceOf = ({ bookableBy, tags, tagsLogic }: Bookable) => ({
  _tagsSelected: bookableBy === 'trueTag' ? tags : ('public' as const),
  _tagsLogic: tagsLogic,
})

type Asked = MethodArgs<'clientsWithoutVoucher'>[0]
/**
 * Whose vouchers don't reach takes part all the same: whoever saves that has read the names, of a series once for all
 * its dates.
 */
export const mayLackVouchers = async (asked: Asked) => {
  const { count, names, dates, left } = await callQuietly('clientsWithoutVoucher', asked)
  if (!count) return true
  const people = names.map((name, at) =>
    left[at] ? t('modals.newsession.UNPAIDLEFT', { name, left: left[at], dates }) : name,
  )
  const answer = await confirm({
    title: t('modals.newsession.UNPAIDTITLE'),
    text: t('modals.newsession.UNPAIDTEXT', {
      names: namesText(count, people, people.length),
    }),
    confirmLabel: t('modals.newsession.MANYOK'),
    harmless: true,
  })
  return answer === 'confirmed'
}

interface Charged extends Pick<Asked, '_id' | 'seriesId' | 'categorySession'> {
  terms: Bookable
  participants: Choice
  /** Of a series all that are made. */
  dates: readonly Date[]
}
export const mayGoUnpaid = ({ terms, participants, dates: [date, ...dates], ...session }: Charged) =>
  !termsOf(terms).useVoucher ||
  !session.categorySession._id ||
  mayLackVouchers({ ...sentParticipants(participants), ...session, date: date!, dates })

/**
 * A session can hold more participants than it has places, but nobody makes one without knowing it. Of one that is
 * stored, the server tells who has booked meanwhile.
 */
export const usePlaces = (values: () => { terms: Bookable; participants: Choice }) => {
  const { count } = useMeantClients(() => values().participants)
  const limit = computed(() => Number(termsOf(values().terms).limit) || Infinity)
  const isOverLimit = computed(() => count.value > limit.value)
  const countChosen = () => ({ dates: isOverLimit.value ? 1 : 0, most: count.value })
  const mayExceed = async (
    stored?: Pick<MethodArgs<'datesOverLimit'>[0], '_id' | 'seriesId' | 'oldParticipants'>,
  ) => {
    const { terms, participants } = values()
    const asked = { ...sentParticipants(participants), limit: termsOf(terms).limit }
    const { dates, most } = stored
      ? await callQuietly('datesOverLimit', { ...stored, ...asked })
      : countChosen()
    if (!dates) return true
    const text = dates > 1 ? 'MANYDATES' : 'MANYTEXT'
    const answer = await confirm({
      title: t('modals.newsession.MANYTITLE'),
      text: t(`modals.newsession.${text}`, { dates, count: most, limit: limit.value }),
      confirmLabel: t('modals.newsession.MANYOK'),
      harmless: true,
    })
    return answer === 'confirmed'
  }
  return { isOverLimit, mayExceed }
}
