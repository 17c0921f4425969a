/** A hundred pages that all send a sign-up form at the same moment keep a tenth of it busy. */
const MOST_KEPT = 2 ** 28
const kept = new Map<string, number>()

/**
 * What the visitors of one network make the server keep, however many lines they open: messages without an end, those
 * that wait for their turn, and answers that nobody takes.
 */
export class VisitorsShare {
  private own = 0

  constructor(private readonly network: string) {}

  /** Whether there is room for so much. */
  keep(size: number) {
    const all = (kept.get(this.network) ?? 0) + size - this.own
    this.own = size
    if (all) kept.set(this.network, all)
    else kept.delete(this.network)
    return all <= MOST_KEPT
  }
}
