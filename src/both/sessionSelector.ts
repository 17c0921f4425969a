import type { SessionFilter } from './contract/agenda'
import type { Selector } from './selector/types'

type Answer = readonly [isTicked: boolean | undefined, selector: Selector]

/** Several answers to one question are alternatives, and a question without an answer asks for nothing. */
const question = (...answers: Answer[]): Selector[] => {
  const ticked = answers.flatMap(([isTicked, selector]) => (isTicked ? selector : []))
  return ticked.length ? [{ $or: ticked }] : []
}

/** Which sessions fit a filter, but for whose they are and whether there is room in them. */
export const sessionSelector = ({
  tags,
  categorySession,
  usevoucher,
  ...ticked
}: Partial<SessionFilter>): Selector => ({
  $and: [
    ...question(
      [ticked.online, { sessionType: 'online' }],
      [ticked.presential, { sessionType: 'face2face' }],
    ),
    // What takes place in person has no source, and what nobody can book needs no voucher.
    ...question(
      [ticked.session, { source: 'session' }],
      [ticked.live, { source: 'live' }],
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
