/**
 * Stored sign-ins. The browser keeps a random token, the server only its hash. A sign-in ends after 90 days without
 * use, when it is revoked, or when the user leaves the team.
 */
import { createHash, randomBytes } from 'node:crypto'
import type { Professional } from '@/both/contract/core'
import { now } from '../time/clock'
import { db, transaction, type ChangeOf } from '../store/store'

/** In ms. A sign-in ends if it was not used for this long. */
export const LONGEST_PAUSE = 90 * 24 * 3_600_000

export const hashOf = (token: string) => createHash('sha256').update(token).digest('base64url')

const latestEnd = () => new Date(now().getTime() - LONGEST_PAUSE)

/** Returns the id of the signed-in user. Undefined if the sign-in has ended. */
export function userOfToken(token: string) {
  const signIn = db.Tokens.findOne({ _id: hashOf(token), usedAt: { $gt: latestEnd() } })
  return signIn && !hasLeftTeam(signIn.userId) ? signIn.userId : undefined
}

/** Creates a sign-in and returns its token. */
export function issueToken(userId: string) {
  const token = randomBytes(32).toString('base64url')
  transaction(() => db.Tokens.insert({ _id: hashOf(token), userId, usedAt: now() }))
  return token
}

/** Ends a sign-in. If the user's notifications go to this phone, they end, too. */
export function endSignIn(tokenId = '') {
  const signIn = db.Tokens.findOne(tokenId)
  if (!signIn) return
  const { userId, playerId } = signIn
  db.Tokens.remove(tokenId)
  // The user may have signed in again on the same phone.
  if (!playerId || db.Tokens.findOne({ userId, playerId })) return
  if (db.Users.findOne(userId)?.playerId === playerId) db.Users.change(userId, user => delete user.playerId)
}

/** Ends all sign-ins of an account, on all devices. */
export function revokeTokens(userId: string) {
  for (const { _id } of db.Tokens.find({ userId })) endSignIn(_id)
}

/**
 * Deletes expired sign-ins and password links. The sign-ins in `tokensInUse` stay, because their pages are still open.
 */
export function forgetExpired(tokensInUse: ReadonlySet<string | undefined>) {
  for (const { _id } of db.Tokens.find({ usedAt: { $lte: latestEnd() } }))
    if (!tokensInUse.has(_id)) endSignIn(_id)
  for (const { _id } of db.PasswordLinks.find({ endsAt: { $lte: now() } })) db.PasswordLinks.remove(_id)
}

const isFormerMember = ({ subscriptionData }: Professional) =>
  !!subscriptionData?.teamProfessional && subscriptionData.status === 'canceled'
/** True if the user has left a team. The account stays, but nobody can sign in with it. */
export const hasLeftTeam = (userId: string) => db.Professionals.find({ userId }).some(isFormerMember)

/** Deletes the sign-ins of members who leave their team. This also signs out their open pages. */
export function signOutFormerMembers(changes: readonly ChangeOf<'Professionals'>[]) {
  const left = changes.flatMap(({ after }) => (after && isFormerMember(after) ? [after.userId] : []))
  for (const userId of left) if (userId) revokeTokens(userId)
}
