/** A task that may come from a group. `clientPublications` is true if members may show their results to the group. */
export interface GroupTask {
  readonly groupName?: string
  readonly post?: { readonly clientPublications?: boolean }
  readonly event?: { readonly clientPublications?: boolean }
}
/** Who sees the result: all members of the group, or only the trainer. */
export type Share = 'all' | 'none'

export const mayShare = ({ groupName, post, event }: GroupTask) =>
  !!groupName && !!(event ?? post)?.clientPublications

/** Returns the value for the field `shareWithGroup` of an event. Undefined for tasks that do not come from a group. */
export const toStoredShare = (task: GroupTask, share?: Share) =>
  task.groupName ? mayShare(task) && share === 'all' : undefined

export const toShare = (flag?: boolean): Share | undefined =>
  flag === undefined ? undefined : flag ? 'all' : 'none'
