/** A task that may have come from a group, which may let its members show their results. */
export interface FromGroup {
  readonly groupName?: string
  readonly post?: { readonly clientPublications?: boolean }
  readonly event?: { readonly clientPublications?: boolean }
}
export type Share = 'all' | 'none'

/** Whether whoever has trained it chooses who may see the result. */
export const mayShare = ({ groupName, post, event }: FromGroup) =>
  !!groupName && !!(event ?? post)?.clientPublications

/** What is stored of the choice: nothing for what came from no group. */
export const flagOf = (task: FromGroup, share?: Share) =>
  task.groupName ? mayShare(task) && share === 'all' : undefined

export const choiceOf = (flag?: boolean): Share | undefined =>
  flag === undefined ? undefined : flag ? 'all' : 'none'
