/**
 * Limits the memory that one account or network can use on the server, over all its connections: unfinished messages,
 * messages that wait for their turn, and data that the page does not read. `connection.ts` reports the sizes.
 */
/**
 * The limit for each account or network, in bytes. A hundred pages that send a sign-up form at the same moment use a
 * tenth of it.
 */
const MOST_KEPT = 2 ** 28

/** The connections that use memory, and how much they use together, by account or network. */
const known = new Map<string, { shares: Set<MemoryUse>; kept: number }>()

/**
 * The memory used by one connection. If an account or network uses too much, one of its largest connections is closed.
 * A limit for new connections would lock out other people in the same network.
 */
export class MemoryUse {
  own = 0
  private whose = ''
  private hasLeft = false

  constructor(private readonly close: () => void) {}

  /**
   * Sets the memory use of this connection. `whose` is the account or network, and changes when a user signs in or out.
   */
  keep(size: number, whose = this.whose) {
    if (this.hasLeft) return
    if (whose !== this.whose) this.count(0)
    this.whose = whose
    this.count(size)
  }

  private count(size: number) {
    const all = known.get(this.whose) ?? { shares: new Set(), kept: 0 }
    all.kept += size - this.own
    this.own = size
    if (size) all.shares.add(this)
    else all.shares.delete(this)
    if (all.shares.size) known.set(this.whose, all)
    else known.delete(this.whose)
    if (all.kept > MOST_KEPT) heaviestOf(all.shares).leave()
  }

  leave() {
    this.keep(0)
    this.hasLeft = true
    this.close()
  }
}

/** Returns a connection that uses more than half as much as the largest one. */
function heaviestOf(shares: ReadonlySet<MemoryUse>) {
  const all = [...shares]
  const most = all.reduce((most, { own }) => Math.max(most, own), 0)
  return all.find(({ own }) => own > most / 2)!
}
