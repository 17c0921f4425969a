import type { Professional } from './contract/core'

export interface Owned {
  readonly owner?: string
  readonly team?: string
  readonly public?: boolean
}

/** The team's owner may edit a library item. Its author may, too, unless the platform shares the item. */
export const mayEditItem = ({ owner, team, public: isShared }: Owned, own?: Pick<Professional, '_id'>) =>
  !!own && (team === own._id || (!isShared && owner === own._id))

/** Only the author may edit a nutrition program. The team's owner edits a copy. */
export const mayEditNutritionProgram = (
  { owner, public: isShared }: Owned,
  own?: Pick<Professional, '_id'>,
) => !!own && !isShared && owner === own._id
