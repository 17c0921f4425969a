/**
 * The booking rules of sessions and appointment offers: which clients can book, how many places there are, and whether
 * vouchers pay. Used by the forms of the agenda, and by the form for appointment offers.
 */
import { computed } from 'vue'
import { namesText, useSelectedClients, type PeopleSelection } from '@/areas/sharing'
import type { MethodArgs } from '@/both/contract'
import { t } from '@/i18n'
import { callQuietly } from '@/core/connection'
import { confirm } from '@/kit/messages'
import { sentParticipants } from '../participants/participants'

/** The booking rules of a session, as values of a form. */
export interface Bookable {
  /** "false": only invited clients. "true": all clients. "trueTag": clients with one or all of the `tags`. */
  bookableBy: 'false' | 'true' | 'trueTag'
  /** Ids of tags. */
  tags: string[]
  tagsLogic: 'and' | 'or'
  /** The number of places, as typed. */
  limit: string
  /** Whether clients can book the stored session. */
  isOpen?: boolean
  /** Whether the stored session has no limit of places. Then the field for the limit may stay empty. */
  isUnlimited?: boolean
  useVoucher: boolean
  /** The values of the stored session. They still apply if the user closes the session to bookings. */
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

const isLimitValid = ({ limit, isUnlimited }: Bookable) =>
  /^[1-9]\d*$/.test(limit.trim()) || (!!isUnlimited && /^0*$/.test(limit.trim()))

export const bookableFaults = (terms: Bookable) => ({
  limit: isBookable(terms) && !isLimitValid(terms) && t('modals.newsession.NOLIMIT'),
  tags: terms.bookableBy === 'trueTag' && !terms.tags.length && t('modals.multipleAsign.NOTAGSTEXT'),
})

/**
 * Whether the form shows the field for vouchers. If a session that uses vouchers is closed to bookings, the field stays
 * visible, because the participants still pay.
 */
export const canUseVouchers = (terms: Bookable) => isBookable(terms) || !!terms.kept?.useVoucher

/** Converts the booking rules to the fields of a session. */
export const termsOf = (terms: Bookable) => {
  const { limit = '' } = isBookable(terms) ? terms : (terms.kept ?? {})
  return {
    public: isBookable(terms),
    limit: Number(limit) || '',
    useVoucher: canUseVouchers(terms) && terms.useVoucher,
  }
}
/** Converts the booking rules to the arguments that say which clients can book. */
export const audienceOf = ({ bookableBy, tags, tagsLogic }: Bookable) => ({
  _tagsSelected: bookableBy === 'trueTag' ? tags : ('public' as const),
  _tagsLogic: tagsLogic,
})

type VoucherCheck = MethodArgs<'clientsWithoutVoucher'>[0]
/**
 * Asks for confirmation if participants have no voucher that pays for the session. Asks once for all dates of a series.
 * Returns whether to continue.
 */
export const confirmMissingVouchers = async (check: VoucherCheck) => {
  const { count, names, dates, left } = await callQuietly('clientsWithoutVoucher', check)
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

interface ChargedSession extends Pick<VoucherCheck, '_id' | 'seriesId' | 'categorySession'> {
  terms: Bookable
  participants: PeopleSelection
  /** All dates of a series. */
  dates: readonly Date[]
}
/**
 * Asks for confirmation if participants have no voucher that pays for the session. Returns whether to save the session.
 */
export const confirmUnpaidPlaces = ({
  terms,
  participants,
  dates: [date, ...dates],
  ...session
}: ChargedSession) =>
  !termsOf(terms).useVoucher ||
  !session.categorySession._id ||
  confirmMissingVouchers({ ...sentParticipants(participants), ...session, date: date!, dates })

/**
 * Checks whether a session has more participants than places. The user can save such a session after a confirmation
 * (`confirmOverLimit`). For a stored session, the server counts the participants, because clients may have booked while
 * the form was open.
 */
export const useOverLimit = (values: () => { terms: Bookable; participants: PeopleSelection }) => {
  const { count } = useSelectedClients(() => values().participants)
  const limit = computed(() => Number(termsOf(values().terms).limit) || Infinity)
  const isOverLimit = computed(() => count.value > limit.value)
  const countChosen = () => ({ dates: isOverLimit.value ? 1 : 0, most: count.value, limit: limit.value })
  const confirmOverLimit = async (
    stored?: Pick<MethodArgs<'datesOverLimit'>[0], '_id' | 'seriesId' | 'oldParticipants'>,
  ) => {
    const { terms, participants } = values()
    const limitCheck = { ...sentParticipants(participants), limit: termsOf(terms).limit }
    const { dates, most, ...fullest } = stored
      ? await callQuietly('datesOverLimit', { ...stored, ...limitCheck })
      : countChosen()
    if (!dates) return true
    const text = dates > 1 ? 'MANYDATES' : 'MANYTEXT'
    const answer = await confirm({
      title: t('modals.newsession.MANYTITLE'),
      text: t(`modals.newsession.${text}`, { dates, count: most, limit: fullest.limit }),
      confirmLabel: t('modals.newsession.MANYOK'),
      harmless: true,
    })
    return answer === 'confirmed'
  }
  return { isOverLimit, confirmOverLimit }
}
