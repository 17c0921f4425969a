type Begin = () => void

/** A queue that takes turns between requesters: the first task of each comes before the second task of any. */
class TaskQueue {
  private readonly lines = new Map<unknown, Begin[]>()

  add(requester: unknown, begin: Begin) {
    const waiting = this.lines.get(requester)
    if (waiting) waiting.push(begin)
    else this.lines.set(requester, [begin])
  }

  next() {
    const [first] = this.lines
    if (!first) return undefined
    const [requester, waiting] = first
    const begin = waiting.shift()
    this.lines.delete(requester)
    if (waiting.length) this.lines.set(requester, waiting)
    return begin
  }
}

interface Task {
  /** Identifies the requester, for example by network or account. */
  requester: unknown
  isUrgent?: boolean
}

/**
 * Limits how many tasks run at once, for work that needs much processor time or memory. Urgent tasks go first. A
 * requester with many tasks does not delay the others.
 */
export function createFairQueue(limit: number) {
  const [urgent, others] = [new TaskQueue(), new TaskQueue()]
  let running = 0
  return async <T>({ requester, isUrgent }: Task, work: () => Promise<T>) => {
    if (running < limit) running++
    else await new Promise<void>(begin => (isUrgent ? urgent : others).add(requester, begin))
    try {
      return await work()
    } finally {
      const begin = urgent.next() ?? others.next()
      if (begin) begin()
      else running--
    }
  }
}
