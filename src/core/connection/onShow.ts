/**
 * Remembers what the user has seen of the documents, so that nobody deletes something that others have changed
 * meanwhile. Example: a trainer wants to delete a workout, but the client has just finished it. Every call sends what
 * was seen of the documents that it names (`seenOf`). If there is news, the server refuses, and the user is asked
 * (`calls.ts`). For calls from a dialog, the documents count as they were when the dialog was opened.
 */
import type { CollectionName } from '@/both/collectionNames'
import { isEqual, isPlainObject } from '@/both/selector'
import { factsOf, MOST_SEEN, partsOf, type News, type Seen } from '@/both/seen'
import { liveDocuments, documentsNow } from '@/collections/cache'

/** The documents as they were when a dialog was opened. A dialog may stay open for long. */
interface View {
  at: Date
  documents: ReturnType<typeof documentsNow>
  isQuestion: boolean
}

type Fetched = readonly { readonly _id: string }[] | undefined
const fetched: [CollectionName, () => Fetched][] = []
/** Registers documents that were fetched once, and are shown without a subscription. */
export const countAsShown = (collection: CollectionName, documents: () => Fetched) =>
  void fetched.push([collection, documents])

const lookAround = (): View['documents'] => {
  const documents = documentsNow()
  for (const [collection, read] of fetched) {
    const held = documents.get(collection)!
    for (const document of read() ?? []) if (!held.has(document._id)) held.set(document._id, document)
  }
  return documents
}

/** One for each open dialog. The topmost dialog is the last. */
const views: View[] = []
/**
 * The view of a question that was just answered. It counts for the calls that follow, until the user presses something
 * else.
 */
let answered: View | undefined
const forget = () => (answered = undefined)

const keepUntilNextPress = (view: View) => {
  answered = view
  for (const press of ['pointerdown', 'keydown'])
    document.addEventListener(press, forget, { capture: true, once: true })
}

/**
 * Call this when a dialog opens, and the returned function when it closes. A question that follows another question
 * uses the view of the first one.
 */
export const beginView = (isQuestion = false) => {
  const { at, documents } = (isQuestion && answered) || { at: new Date(), documents: lookAround() }
  const view = { at, documents, isQuestion }
  views.push(view)
  return () => {
    views.splice(views.indexOf(view), 1)
    if (isQuestion && !views.some(open => open.isQuestion)) keepUntilNextPress(view)
  }
}

const DEEPEST = 2
const textsIn = (value: unknown, depth = DEEPEST): string[] => {
  if (typeof value === 'string') return [value]
  const isShortList = Array.isArray(value) && value.length <= MOST_SEEN
  if (!depth || !(isShortList || isPlainObject(value))) return []
  return Object.values(value as object).flatMap(part => textsIn(part, depth - 1))
}

const idsIn = (args: readonly unknown[]) => [...new Set(args.flatMap(arg => textsIn(arg)))]

/**
 * Call this before a call is sent, and the returned function after its answer. What the user's own call has changed
 * then counts as seen. Documents that others have changed meanwhile do not.
 */
export const markOwnChangesAsSeen = (args: readonly unknown[]) => {
  const ids = idsIn(args)
  const known = [...views, ...(answered ? [answered] : [])].flatMap(({ documents }) =>
    [...liveDocuments].flatMap(([collection, present]) => {
      const shown = documents.get(collection)!
      return ids
        .filter(id => shown.has(id) && shown.get(id) === present.get(id))
        .map(id => () => shown.set(id, present.get(id) ?? shown.get(id)!))
    }),
  )
  return () => known.forEach(learn => learn())
}

/** What the user has seen of the documents whose ids are in the arguments. */
export const seenOf = (args: readonly unknown[]): Seen[] => {
  const { at, documents } = answered ?? views.at(-1) ?? { at: new Date(), documents: liveDocuments }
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

/** Adds the news that the user has just read. */
export const withNews = (seen: readonly Seen[], { fact: _, ...news }: News) => [
  ...seen.filter(({ _id, part }) => _id !== news._id || part !== news.part),
  news,
]
