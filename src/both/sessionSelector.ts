import type { SessionFilter } from './contract/agenda'
import type { Selector } from './selector/types'

type Answer = readonly [isTicked: boolean | undefined, selector: Selector]

/**
 * Combines the ticked answers to one question of the filter with "or". Without a ticked answer, the question does not
 * filter.
 */
const question = (...answers: Answer[]): Selector[] => {
  const ticked = answers.flatMap(([isTicked, selector]) => (isTicked ? selector : []))
  return ticked.length ? [{ $or: ticked }] : []
}

/** Creates the selector for a session filter. It does not check the owner or the free places. */
export const sessionSelector = ({
  tags,
  categorySession,
  usevoucher,
  ...ticked
}: Partial<SessionFilter>): Selector => ({
  $and: [
    // Meetings without a `sessionType` take place in person.
    ...question(
      [ticked.online, { sessionType: 'online' }],
      [ticked.presential, { sessionType: { $ne: 'online' } }],
    ),
    // Online sessions without a source are live. Sessions in person have no source, so the filter for the source does
    // not exclude them. In the same way, the filter for vouchers does not exclude sessions that cannot be booked.
    ...question(
      [ticked.session, { source: 'session' }],
      [ticked.live, { source: { $ne: 'session' } }],
      [ticked.session || ticked.live, { sessionType: { $ne: 'online' } }],
    ),
    ...question(
      [ticked.reservable, { public: true }],
      [ticked['no-reservable'], { public: { $ne: true } }],
      [!!tags, { public: true, tags: { $in: tags } }],
    ),
    ...question([!!categorySession, { 'categorySession._id': { $in: categorySession } }]),
    ...question(
      [usevoucher, { useVoucher: true }],
      [usevoucher === false, { useVoucher: { $ne: true } }],
      [usevoucher !== undefined && ticked['no-reservable'], { public: { $ne: true } }],
    ),
  ],
})
