type StartTask = () => void

/** A queue that takes turns between requesters: the first task of each requester comes before all second tasks. */
class TaskQueue {
  private readonly waiting = new Map<unknown, StartTask[]>()

  add(requester: unknown, start: StartTask) {
    const waiting = this.waiting.get(requester)
    if (waiting) waiting.push(start)
    else this.waiting.set(requester, [start])
  }

  next() {
    const [first] = this.waiting
    if (!first) return undefined
    const [requester, waiting] = first
    const start = waiting.shift()
    this.waiting.delete(requester)
    if (waiting.length) this.waiting.set(requester, waiting)
    return start
  }
}

interface Task {
  /** Identifies the requester, for example by network or account. */
  requester: unknown
  isUrgent?: boolean
}

/**
 * Limits how many tasks run at the same time, for work that needs much processor time or memory. Urgent tasks go first.
 * A requester with many tasks does not delay the others.
 */
export function createFairQueue(limit: number) {
  const [urgent, others] = [new TaskQueue(), new TaskQueue()]
  let running = 0
  return async <T>({ requester, isUrgent }: Task, work: () => Promise<T>) => {
    if (running < limit) running++
    else await new Promise<void>(start => (isUrgent ? urgent : others).add(requester, start))
    try {
      return await work()
    } finally {
      const start = urgent.next() ?? others.next()
      if (start) start()
      else running--
    }
  }
}
