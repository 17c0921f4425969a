/** Leads to the other windows of this browser; one that forbids site data may forbid this as well. */
export const openChannel = (name: string) => {
  try {
    return new BroadcastChannel(name)
  } catch {
    return undefined
  }
}
