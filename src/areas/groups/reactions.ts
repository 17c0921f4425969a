import type { CommunityPost } from '@/both/contract/community'
import { REACTION_KINDS, REACTIONS } from '@/both/groupRules'

/** Formats the number of reactions with up to three kinds: "4 ❤️👍". Empty without reactions. */
export const reactionsCounter = (reactions: CommunityPost['reactions'] = {}) => {
  const chosen = REACTION_KINDS.filter(kind => reactions[kind]?.length)
  const total = chosen.reduce((sum, kind) => sum + reactions[kind]!.length, 0)
  const emoji = chosen.slice(0, 3).map(kind => REACTIONS[kind])
  return total ? `${total > 999 ? '+999' : total} ${emoji.join('')}` : ''
}
