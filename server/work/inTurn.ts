type Begin = () => void

/** Who waits, by whom it is for: everybody's first comes before anybody's second. */
class Waiting {
  private readonly lines = new Map<unknown, Begin[]>()

  add(whose: unknown, begin: Begin) {
    const own = this.lines.get(whose)
    if (own) own.push(begin)
    else this.lines.set(whose, [begin])
  }

  next() {
    const [first] = this.lines
    if (!first) return undefined
    const [whose, own] = first
    const begin = own.shift()
    this.lines.delete(whose)
    if (own.length) this.lines.set(whose, own)
    return begin
  }
}

interface Turn {
  /** The network, account or line that asks for the work. */
  whose: unknown
  isUrgent?: boolean
}

/** For work that keeps processor or memory busy: only so much at once, and nobody's fills the line. */
export function turnsFor(atOnce: number) {
  const [urgent, others] = [new Waiting(), new Waiting()]
  let running = 0
  return async <T>({ whose, isUrgent }: Turn, work: () => Promise<T>) => {
    if (running < atOnce) running++
    else await new Promise<void>(begin => (isUrgent ? urgent : others).add(whose, begin))
    try {
      return await work()
    } finally {
      const begin = urgent.next() ?? others.next()
      if (begin) begin()
      else running--
    }
  }
}
