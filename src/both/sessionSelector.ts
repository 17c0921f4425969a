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
    ...question([ticked.session, { source: 'session' }], [ticked.live, { source: 'live' }]),
    ...question(
      [ticked.reservable, { public: true }],
      [ticked['no-reservable'], { public: { $ne: true } }],
      [!!tags, { public: true, tags: { $in: tags } }],
    ),
    ...question([!!categorySession, { 'categorySession._id': { $in: categorySession } }]),
    ...question([usevoucher, { useVoucher: true }], [usevoucher === false, { useVoucher: { $ne: true } }]),
  ],
})
