import type { Professional } from './contract/core'

export interface Owned {
  readonly owner?: string
  readonly team?: string
  readonly public?: boolean
}

/** Its author and the owner of the team may change a library item; what the platform shares stays as it is. */
export const mayEditItem = ({ owner, team, public: isShared }: Owned, own?: Pick<Professional, '_id'>) =>
  !isShared && !!own && (owner === own._id || team === own._id)
