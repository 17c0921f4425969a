import { createHash, randomBytes } from 'node:crypto'
import type { Professional } from '@/both/contract/core'
import { now } from '../time/clock'
import { beforeCommit, db, transaction } from '../store/store'

/** After so long without use a sign-in ends. */
export const LONGEST_PAUSE = 90 * 24 * 3_600_000

export const hashOf = (token: string) => createHash('sha256').update(token).digest('base64url')

const latestEnd = () => new Date(now().getTime() - LONGEST_PAUSE)

/** Whose sign-in this is, if it still holds. */
export function userOfToken(token: string) {
  const signIn = db.Tokens.findOne({ _id: hashOf(token), usedAt: { $gt: latestEnd() } })
  return signIn && !hasLeftTeam(signIn.userId) ? signIn.userId : undefined
}

/** A new sign-in, which holds until somebody revokes it or nobody uses it any more. */
export function issueToken(userId: string) {
  const token = randomBytes(32).toString('base64url')
  transaction(() => db.Tokens.insert({ _id: hashOf(token), userId, usedAt: now() }))
  return token
}

/** Ends the sign-ins of an account everywhere. */
export function revokeTokens(userId: string) {
  for (const { _id } of db.Tokens.find({ userId })) db.Tokens.remove(_id)
}

/** Deletes what lets nobody in any more. A page that has stayed open may stay so. */
export function forgetExpired(tokensInUse: ReadonlySet<string | undefined>) {
  for (const { _id } of db.Tokens.find({ usedAt: { $lte: latestEnd() } }))
    if (!tokensInUse.has(_id)) db.Tokens.remove(_id)
  for (const { _id } of db.PasswordLinks.find({ endsAt: { $lte: now() } })) db.PasswordLinks.remove(_id)
}

const isFormerMember = ({ subscriptionData }: Professional) =>
  !!subscriptionData?.teamProfessional && subscriptionData.status === 'canceled'
/** Who has left a team keeps an account that opens nothing. */
export const hasLeftTeam = (userId: string) => db.Professionals.find({ userId }).some(isFormerMember)

// The pages that are open close as well, not only the way in.
beforeCommit(changes => {
  const left = changes.flatMap(({ collection, after }) =>
    collection === 'Professionals' && after && isFormerMember(after) ? [(after as Professional).userId] : [],
  )
  for (const userId of left) if (userId) revokeTokens(userId)
})
