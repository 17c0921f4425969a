/** Opens a channel to the other windows of this browser. Returns undefined if the browser forbids channels. */
export const openChannel = (name: string) => {
  try {
    return new BroadcastChannel(name)
  } catch {
    return undefined
  }
}
