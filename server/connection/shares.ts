/** A hundred pages that all send a sign-up form at the same moment keep a tenth of it busy. */
const MOST_KEPT = 2 ** 28

/** By account or network, the lines that keep something there, and how much they do together. */
const known = new Map<string, { shares: Set<Share>; kept: number }>()

/**
 * What somebody makes the server keep, however many lines are opened: messages without an end, those that wait for their
 * turn, and answers that nobody takes. Where it is too much, one of the lines that keep the most has to go, and not the
 * next one: others of a network sign in meanwhile.
 */
export class Share {
  own = 0
  private whose = ''
  private hasLeft = false

  constructor(private readonly close: () => void) {}

  /** `whose` may change: somebody has signed in. */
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

/** Of those who keep about as much as anybody. */
function heaviestOf(shares: ReadonlySet<Share>) {
  const all = [...shares]
  const most = all.reduce((most, { own }) => Math.max(most, own), 0)
  return all.find(({ own }) => own > most / 2)!
}
