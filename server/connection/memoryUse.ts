/**
 * Limits the memory that one account or network can use on the server, over all its connections: unfinished messages,
 * messages that wait for their turn, and data that the page does not read. `connection.ts` reports the sizes.
 */
/**
 * The limit for each account or network, in bytes. A hundred pages that send a sign-up form at the same moment use a
 * tenth of this limit.
 */
const LARGEST_TOTAL = 2 ** 28

/** The connections that use memory, and how much they use together, by account or network. */
const usage = new Map<string, { connections: Set<MemoryUse>; total: number }>()

/**
 * The memory used by one connection. If an account or network uses too much, one of its largest connections is closed.
 * New connections are always accepted: refusing them would lock out other people in the same network.
 */
export class MemoryUse {
  size = 0
  private accountOrNetwork = ''
  private isClosed = false

  constructor(private readonly close: () => void) {}

  /**
   * Sets the memory use of this connection. `accountOrNetwork` changes when a user signs in or out.
   */
  setSize(size: number, accountOrNetwork = this.accountOrNetwork) {
    if (this.isClosed) return
    if (accountOrNetwork !== this.accountOrNetwork) this.count(0)
    this.accountOrNetwork = accountOrNetwork
    this.count(size)
  }

  private count(size: number) {
    const all = usage.get(this.accountOrNetwork) ?? { connections: new Set(), total: 0 }
    all.total += size - this.size
    this.size = size
    if (size) all.connections.add(this)
    else all.connections.delete(this)
    if (all.connections.size) usage.set(this.accountOrNetwork, all)
    else usage.delete(this.accountOrNetwork)
    if (all.total > LARGEST_TOTAL) findLarge(all.connections).closeConnection()
  }

  closeConnection() {
    this.setSize(0)
    this.isClosed = true
    this.close()
  }
}

/** Returns a connection that uses more than half as much memory as the largest connection. */
function findLarge(connections: ReadonlySet<MemoryUse>) {
  const all = [...connections]
  const most = all.reduce((most, { size }) => Math.max(most, size), 0)
  return all.find(({ size }) => size > most / 2)!
}
