import { businessName } from '@/both/people'
import { formatDiacriticString } from '@/both/plainText'
import { refuse } from '../../rights/refuse'
import { db } from '../../store/store'

/** Returns the business to which an account at the card provider belongs. */
export const sellerOf = (account: string) =>
  db.Professionals.findOne({ 'paymentsData.stripe_user_id': account })

/** Returns the id of a team's account at the card provider. `team` is the professional id of the owner. */
export const accountOfTeam = (team: string) => db.Professionals.findOne(team)?.paymentsData?.stripe_user_id

/** Returns the id of the account to which clients of a team pay. Throws if the team has none. */
export const accountToPay = (team: string) => accountOfTeam(team) ?? refuse('noCardAccount')

/** Returns "RN" for "Ribera Nutrición", and "FOR" for "Forma". */
function initialsOf(name: string) {
  const words =
    formatDiacriticString(name)
      .toUpperCase()
      .match(/[A-Z0-9]+/g) ?? []
  return words.length > 1
    ? words
        .map(([first]) => first)
        .join('')
        .slice(0, 4)
    : words.join('').slice(0, 3)
}

/**
 * Returns the prefix of an account's invoice numbers: the initials of the business. If another account has the same
 * initials, a number follows them. The prefix stays when the business is renamed. Call it inside a transaction.
 */
export function prefixOf(account: string) {
  const known = db.CardAccounts.findOne(account)?.prefix
  if (known) return known
  const owner = sellerOf(account)
  const initials = (owner && initialsOf(businessName(owner))) || 'F'
  const taken = new Set(db.CardAccounts.find().map(({ prefix }) => prefix))
  let prefix = initials
  for (let next = 2; taken.has(prefix); next++) prefix = `${initials}${next}`
  db.CardAccounts.change(account, draft => (draft.prefix = prefix))
  return prefix
}
