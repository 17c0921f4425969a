/** A hundred pages that all send a sign-up form at the same moment keep a tenth of it busy. */
const MOST_KEPT = 2 ** 28

/** By network, those who keep something there, and how much they do together. */
const networks = new Map<string, { shares: Set<VisitorsShare>; kept: number }>()

/**
 * What the visitors of one network make the server keep, however many lines they open: messages without an end, those
 * that wait for their turn, and answers that nobody takes. Where it is too much, one of those who keep the most has to
 * go, and not whoever comes next: others there sign in meanwhile.
 */
export class VisitorsShare {
  own = 0
  private hasLeft = false

  constructor(
    private readonly network: string,
    private readonly close: () => void,
  ) {}

  keep(size: number) {
    if (this.hasLeft) return
    const all = networks.get(this.network) ?? { shares: new Set(), kept: 0 }
    all.kept += size - this.own
    this.own = size
    if (size) all.shares.add(this)
    else all.shares.delete(this)
    if (all.shares.size) networks.set(this.network, all)
    else networks.delete(this.network)
    if (all.kept > MOST_KEPT) heaviestOf(all.shares).leave()
  }

  leave() {
    this.keep(0)
    this.hasLeft = true
    this.close()
  }
}

/** Of those who keep about as much as anybody. */
function heaviestOf(shares: ReadonlySet<VisitorsShare>) {
  const all = [...shares]
  const most = all.reduce((most, { own }) => Math.max(most, own), 0)
  return all.find(({ own }) => own > most / 2)!
}
