import { shallowReactive } from 'vue'
import { Refused } from '../connection'
import { readContent, type FileContent, type StoredEntry } from './storedEntries'
import type { Waiting } from './waiting'

/** An entry of the outbox with everything that sending it needs. Screens only use the type `Waiting`. */
export interface Entry extends Waiting {
  stored: StoredEntry
  refusal?: Refused
  progress: number
  progressed(share: number): void
  /** Aborts the current attempt to send the entry. */
  attempt: AbortController
  /** Resolves once the server has the entry. Rejects if the server refuses the entry, or the user cancels it. */
  readonly outcome: Promise<void>
  readonly settle: { arrived(): void; failed(reason: unknown): void }
}

/** The actions on an entry that are also sent to the other windows of the browser. */
export interface EntryActions {
  tryNow(entry: Entry): void
  takeBack(entry: Entry): void
  progressed(entry: Entry, share: number): void
}

const toContent = async (file: Blob): Promise<FileContent> => {
  try {
    return { bytes: await file.arrayBuffer(), type: file.type }
  } catch {
    throw new Refused('fileGone')
  }
}
/** Reads the files now, because a phone may delete a chosen file later. */
export const readFiles = (files: readonly Blob[]) => files.map(toContent)

/**
 * Creates an entry from the data that is stored on the device. `contents` has the contents of the files. Missing
 * contents are read from the device's storage.
 */
export const entryOf = (
  stored: StoredEntry,
  actions: EntryActions,
  contents: readonly Promise<FileContent>[] = [],
) => {
  const { files, refused } = stored
  let settle!: Entry['settle']
  const outcome = new Promise<void>((arrived, failed) => (settle = { arrived, failed }))
  // Without a handler, the browser would log an error if no code waits for the outcome.
  outcome.catch(() => {})
  const entry: Entry = shallowReactive({
    ...stored,
    stored,
    refusal: refused && new Refused(refused.code, refused.reason),
    progress: 0,
    attempt: new AbortController(),
    outcome,
    settle,
    async contentOf(file) {
      const content = await (contents[files.indexOf(file)] ?? readContent(file))
      if (!content) throw new Refused('fileGone')
      return new Blob([content.bytes], { type: content.type })
    },
    tryNow: () => actions.tryNow(entry),
    takeBack: () => actions.takeBack(entry),
    progressed: share => actions.progressed(entry, share),
  })
  return entry
}
