import type { Professional } from './contract/core'

export interface Owned {
  readonly owner?: string
  readonly team?: string
  readonly public?: boolean
}

/** The owner of its team may change a library item, and its author unless the platform shares it. */
export const mayEditItem = ({ owner, team, public: isShared }: Owned, own?: Pick<Professional, '_id'>) =>
  !!own && (team === own._id || (!isShared && owner === own._id))

/** Unlike other items, a nutrition program is its author's alone to change: the owner of the team, too, changes a copy. */
export const mayEditNutritionProgram = (
  { owner, public: isShared }: Owned,
  own?: Pick<Professional, '_id'>,
) => !!own && !isShared && owner === own._id
