import type { Professional } from './contract/core'

export interface Owned {
  readonly owner?: string
  readonly team?: string
  readonly public?: boolean
}

/**
 * Whether a user may edit a library item. The owner of the team can edit all items of the team. Authors can edit their
 * own items, unless these are `public`.
 */
export const mayEditItem = ({ owner, team, public: isShared }: Owned, own?: Pick<Professional, '_id'>) =>
  !!own && (team === own._id || (!isShared && owner === own._id))

/** Whether a user may edit a nutrition program. Only the author may. The owner of the team edits a copy. */
export const mayEditNutritionProgram = (
  { owner, public: isShared }: Owned,
  own?: Pick<Professional, '_id'>,
) => !!own && !isShared && owner === own._id
