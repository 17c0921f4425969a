import { isSame } from '@/both/edits'
import { randomId } from '@/both/ids'
import { callAs, callQuietly, hearCalls, inForeground, type call } from '@/core/connection'
import { accountAtHand, keptNames, sessionKey } from '@/core/session'
import { claim, claimedNames, claimNew } from './claims'

/** What is not saved yet of one thing, and the place where it belongs. */
export interface Draft {
  readonly place: unknown
}
type Kept<D> = D & {
  readonly changedAt?: Date
  /** The id of the call that has carried it to the server, perhaps without an answer. */
  readonly sentAs?: string
}

export interface Writing<D extends Draft> {
  /** Of the session key that holds it. */
  readonly name: string
  /** What is left unfinished there. */
  readonly left?: D
  /** Survives a reload; with nothing to keep, what there was is forgotten. */
  keep(draft?: D): void
  /** Saves what was kept last. Once the server has it, nobody is offered it again, whether or not the answer arrives. */
  readonly call: typeof call
  /** The same for whatever `work` calls before it first waits. */
  carryBy<Result>(work: () => Result): Result
  /** It is saved, or given up. */
  end(): void
  /** Leaves it for another time. */
  leave(): void
}

interface Keeping<D extends Draft> {
  /** Where it leaves something out, places that differ in that alone are the same. */
  thingAt?: (place: D['place']) => unknown
  /** Brings what an older version has kept into today's shape. */
  today?: (kept: D) => D
}

/** What is written on this device and not saved yet: one draft for each thing, and for each window that writes it. */
export const draftsOf = <D extends Draft>(
  prefix: string,
  { thingAt = place => place, today = kept => kept }: Keeping<D> = {},
) => {
  const keyOf = (name: string) =>
    sessionKey<Kept<D>>(name, { keep: 'account', everywhere: true, isWork: true })

  /** Those that the server has taken end here. */
  const withoutTaken = async (names: readonly string[]) => {
    const sent = names.flatMap(name => keyOf(name).value?.sentAs ?? [])
    const taken = sent.length ? await callQuietly('takenCalls', sent).catch(() => []) : []
    return names.filter(name => {
      const isTaken = taken.includes(keyOf(name).value?.sentAs ?? '')
      if (isTaken) keyOf(name).clear()
      return !isTaken
    })
  }
  /** What was left unfinished, the last first, and not what another window is writing. */
  const leftNames = async (isWanted: (place: D['place']) => boolean) => {
    const namesNow = () => keptNames(prefix).filter(name => isWanted(keyOf(name).value!.place))
    if (!namesNow().length) return []
    const claimed = await claimedNames()
    const timeOf = (name: string) => keyOf(name).value?.changedAt?.getTime() ?? 0
    const left = namesNow().filter(name => !claimed.has(name))
    return withoutTaken(left.sort((one, other) => timeOf(other) - timeOf(one)))
  }

  const writing = (name: string, leave: () => void): Writing<D> => {
    const key = keyOf(name)
    const writer = accountAtHand()
    let isOver = false
    let sent: { id: string; method: string } | undefined
    return {
      name,
      get left() {
        return key.value && today(key.value)
      },
      keep(draft) {
        // A screen may end after somebody else has signed in.
        if (isOver || accountAtHand() !== writer) return
        if (!draft) return key.clear()
        const { changedAt: _, sentAs, ...before } = key.value ?? {}
        key.set({ ...draft, changedAt: new Date(), sentAs: isSame(before, draft) ? sentAs : undefined })
      },
      call(method, ...args) {
        const { value } = key
        const isRepeated = sent?.method === method && sent.id === value?.sentAs
        sent = { method, id: isRepeated ? sent!.id : randomId() }
        if (value) key.set({ ...value, sentAs: sent.id })
        return inForeground(callAs(sent.id, method, args, { fromOutbox: true }))
      },
      carryBy: work =>
        hearCalls(sentAs => {
          if (key.value) key.set({ ...key.value, sentAs })
        }, work),
      end() {
        isOver = true
        key.clear()
        leave()
      },
      leave,
    }
  }

  /** Begins to write something of its own, at once. */
  const begin = () => {
    const name = prefix + randomId()
    return writing(name, claimNew(name))
  }
  /** Goes on with what was left unfinished in such a place, if anything was. */
  const goOn = async (isWanted: (place: D['place']) => boolean) => {
    for (const name of await leftNames(isWanted)) {
      const leave = await claim(name)
      if (leave) return writing(name, leave)
    }
    return undefined
  }

  return {
    begin,
    goOn,
    async left(isWanted: (place: D['place']) => boolean) {
      const names = await leftNames(isWanted)
      return names.map(name => ({ draft: today(keyOf(name).value!), forget: () => keyOf(name).clear() }))
    },
    /** Begins to write there, or goes on with what was left unfinished. */
    async open(place: D['place']) {
      const thing = thingAt(place)
      return (await goOn(other => isSame(thingAt(other), thing))) ?? begin()
    },
  }
}
export type Drafts<D extends Draft> = ReturnType<typeof draftsOf<D>>
