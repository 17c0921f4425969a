import type { CommunityPost } from '@/both/contract/community'
import { REACTION_KINDS, REACTIONS } from '@/both/groupRules'

/** How many there are, and up to three of their kinds: "4 ❤️👍"; nothing without any. */
export const reactionsCounter = (reactions: CommunityPost['reactions'] = {}) => {
  const chosen = REACTION_KINDS.filter(kind => reactions[kind]?.length)
  const total = chosen.reduce((sum, kind) => sum + reactions[kind]!.length, 0)
  const emoji = chosen.slice(0, 3).map(kind => REACTIONS[kind])
  return total ? `${total > 999 ? '+999' : total} ${emoji.join('')}` : ''
}
