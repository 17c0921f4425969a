/** A task that may come from a group. `clientPublications` is true if the group's members may share their results. */
export interface FromGroup {
  readonly groupName?: string
  readonly post?: { readonly clientPublications?: boolean }
  readonly event?: { readonly clientPublications?: boolean }
}
export type Share = 'all' | 'none'

/** Returns whether the client can choose who sees the result. */
export const mayShare = ({ groupName, post, event }: FromGroup) =>
  !!groupName && !!(event ?? post)?.clientPublications

/** Returns the value to store. Undefined for tasks that do not come from a group. */
export const flagOf = (task: FromGroup, share?: Share) =>
  task.groupName ? mayShare(task) && share === 'all' : undefined

export const choiceOf = (flag?: boolean): Share | undefined =>
  flag === undefined ? undefined : flag ? 'all' : 'none'
