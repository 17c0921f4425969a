/**
 * Remembers the documents as the user saw them, so that users do not unknowingly delete changes of others. Example: a
 * trainer wants to delete a workout, but the client has just finished it. Every call tells the server what the user saw
 * of the documents whose ids are in the arguments (`seenOf`). If a document has changed since, the server refuses the
 * call, and the page asks the user (`calls.ts`). For calls from a dialog, this file uses the documents as they were
 * when the dialog was opened.
 */
import type { CollectionName } from '@/both/collectionNames'
import { isEqual, isPlainObject } from '@/both/selector'
import { factsOf, MOST_SEEN, partsOf, type News, type Seen } from '@/both/seen'
import { liveDocuments, documentsNow } from '@/collections/cache'

/** The documents as they were when a dialog was opened. */
interface View {
  at: Date
  documents: ReturnType<typeof documentsNow>
  /** Whether the dialog asks a question, such as "Delete this workout?". */
  isQuestion: boolean
}

type FetchedDocuments = readonly { readonly _id: string }[] | undefined
const fetchedLists: [CollectionName, () => FetchedDocuments][] = []
/**
 * Registers documents that the page has fetched with a call, so that later calls tell the server what the user saw of
 * them. Documents of subscriptions need no registration.
 */
export const countAsShown = (collection: CollectionName, documents: () => FetchedDocuments) =>
  void fetchedLists.push([collection, documents])

const currentDocuments = (): View['documents'] => {
  const documents = documentsNow()
  for (const [collection, read] of fetchedLists) {
    const held = documents.get(collection)!
    for (const document of read() ?? []) if (!held.has(document._id)) held.set(document._id, document)
  }
  return documents
}

/** For each open dialog, the documents as they were when the dialog was opened. The topmost dialog is last. */
const views: View[] = []
/**
 * The documents as they were when the user was asked a question. Set when the user has answered, and used for all calls
 * until the next click or key.
 */
let answeredView: View | undefined
const forgetAnsweredView = () => (answeredView = undefined)

const keepUntilNextPress = (view: View) => {
  answeredView = view
  for (const press of ['pointerdown', 'keydown'])
    document.addEventListener(press, forgetAnsweredView, { capture: true, once: true })
}

/**
 * Remembers the current documents for a dialog. Call this when the dialog opens, and the returned function when the
 * dialog closes. If a question follows another question, the documents from the first question are used.
 */
export const beginView = (isQuestion = false) => {
  const { at, documents } = (isQuestion && answeredView) || { at: new Date(), documents: currentDocuments() }
  const view = { at, documents, isQuestion }
  views.push(view)
  return () => {
    views.splice(views.indexOf(view), 1)
    if (isQuestion && !views.some(open => open.isQuestion)) keepUntilNextPress(view)
  }
}

/** Ids in the arguments of a call are found up to this depth of nested lists and objects. */
const DEEPEST = 2
const textsIn = (value: unknown, depth = DEEPEST): string[] => {
  if (typeof value === 'string') return [value]
  const isShortList = Array.isArray(value) && value.length <= MOST_SEEN
  if (!depth || !(isShortList || isPlainObject(value))) return []
  return Object.values(value as object).flatMap(part => textsIn(part, depth - 1))
}

const idsIn = (args: readonly unknown[]) => [...new Set(args.flatMap(arg => textsIn(arg)))]

/**
 * Marks the changes of the user's own call as seen. Call this before the call is sent, and the returned function after
 * the answer has arrived. Leaves out documents that others have changed since the dialog was opened.
 */
export const markOwnChangesAsSeen = (args: readonly unknown[]) => {
  const ids = idsIn(args)
  const updates = [...views, ...(answeredView ? [answeredView] : [])].flatMap(({ documents }) =>
    [...liveDocuments].flatMap(([collection, current]) => {
      const shown = documents.get(collection)!
      return ids
        .filter(id => shown.has(id) && shown.get(id) === current.get(id))
        .map(id => () => shown.set(id, current.get(id) ?? shown.get(id)!))
    }),
  )
  return () => updates.forEach(update => update())
}

/** Returns what the user has seen of the documents whose ids are in the arguments of a call. */
export const seenOf = (args: readonly unknown[]): Seen[] => {
  const { at, documents } = answeredView ?? views.at(-1) ?? { at: new Date(), documents: liveDocuments }
  const ids = idsIn(args)
  const seen = [...documents].flatMap(([collection, held]) =>
    ids.flatMap((_id): Seen[] => {
      const document = held.get(_id)
      if (!document) return []
      const parts = partsOf(collection, document).filter(part => ids.includes(part._id))
      return [
        ...parts.map(part => ({ collection, _id, part: part._id, facts: part.facts })),
        { collection, _id, facts: factsOf(collection, document, at) },
      ]
    }),
  )
  return seen.filter(({ facts }) => !isEqual(facts, {})).slice(0, MOST_SEEN)
}

/** Adds a change to `seen` after the user was told about it, so that the server accepts the repeated call. */
export const withNews = (seen: readonly Seen[], { fact: _, ...news }: News) => [
  ...seen.filter(({ _id, part }) => _id !== news._id || part !== news.part),
  news,
]
