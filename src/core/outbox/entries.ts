import { shallowReactive } from 'vue'
import { Refused } from '../connection'
import { keptContent, type Content, type Kept } from './kept'
import type { Waiting } from './waiting'

/** An entry of the outbox with everything that sending it needs. Screens see only the part `Waiting`. */
export interface Entry extends Waiting {
  /** The entry as the device stores it. */
  kept: Kept
  refusal?: Refused
  progress: number
  progressed(share: number): void
  /** Aborts the current attempt to send the entry. */
  attempt: AbortController
  /** Resolves once the server has the entry. Rejects if the server refuses the entry, or the user takes it back. */
  readonly outcome: Promise<void>
  readonly settle: { arrived(): void; failed(reason: unknown): void }
}

/** Changes of an entry that the other windows of the browser must know of. */
export interface Deeds {
  tryNow(entry: Entry): void
  takeBack(entry: Entry): void
  progressed(entry: Entry, share: number): void
}

const fileGone = () => new Refused('fileGone', 'Este archivo ya no está en el dispositivo.')

const toContent = async (file: Blob): Promise<Content> => {
  try {
    return { bytes: await file.arrayBuffer(), type: file.type }
  } catch {
    throw fileGone()
  }
}
/** Reads the files now, because a phone may delete a chosen file later. */
export const readAll = (files: readonly Blob[]) => files.map(toContent)

/**
 * Creates an entry from its stored form. `contents` are the contents of its files. Files without one are read from the
 * device's storage.
 */
export const entryOf = (kept: Kept, deeds: Deeds, contents: readonly Promise<Content>[] = []) => {
  const { files, refused } = kept
  let settle!: Entry['settle']
  const outcome = new Promise<void>((arrived, failed) => (settle = { arrived, failed }))
  // Without a handler, the browser would log an error if no code waits for the outcome.
  outcome.catch(() => {})
  const entry: Entry = shallowReactive({
    ...kept,
    kept,
    refusal: refused && new Refused(refused.code, refused.reason),
    progress: 0,
    attempt: new AbortController(),
    outcome,
    settle,
    async contentOf(file) {
      const content = await (contents[files.indexOf(file)] ?? keptContent(file))
      if (!content) throw fileGone()
      return new Blob([content.bytes], { type: content.type })
    },
    tryNow: () => deeds.tryNow(entry),
    takeBack: () => deeds.takeBack(entry),
    progressed: share => deeds.progressed(entry, share),
  })
  return entry
}
