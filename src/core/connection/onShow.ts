import type { CollectionName } from '@/both/collectionNames'
import { isEqual, isPlainObject } from '@/both/selector'
import { factsOf, MOST_SEEN, partsOf, type News, type Seen } from '@/both/seen'
import { documentsAtHand, documentsNow } from '@/collections/cache'

/** What was on show when somebody began to decide: a dialog may stand open for long. */
interface View {
  at: Date
  documents: ReturnType<typeof documentsNow>
  isQuestion: boolean
}

type Fetched = readonly { readonly _id: string }[] | undefined
const fetched: [CollectionName, () => Fetched][] = []
/** For what was fetched once, and stands on a page beside the documents that are followed. */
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

/** Of the open dialogs, the uppermost last. */
const views: View[] = []
/** What follows on an answer belongs to its question, until somebody presses something else. */
let answered: View | undefined
const forget = () => (answered = undefined)

const keepUntilNextPress = (view: View) => {
  answered = view
  for (const press of ['pointerdown', 'keydown'])
    document.addEventListener(press, forget, { capture: true, once: true })
}

/** To be told of every dialog that opens; a question that follows on another one speaks of the same. Gives its end. */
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
 * To be told of a call. Gives what to do once it is answered: what somebody has changed without any news of it is none
 * afterwards either.
 */
export const followOwnDeed = (args: readonly unknown[]) => {
  const ids = idsIn(args)
  const known = [...views, ...(answered ? [answered] : [])].flatMap(({ documents }) =>
    [...documentsAtHand].flatMap(([collection, present]) => {
      const shown = documents.get(collection)!
      return ids
        .filter(id => shown.has(id) && shown.get(id) === present.get(id))
        .map(id => () => shown.set(id, present.get(id) ?? shown.get(id)!))
    }),
  )
  return () => known.forEach(learn => learn())
}

/** What the user has seen of the documents that a call names. */
export const seenOf = (args: readonly unknown[]): Seen[] => {
  const { at, documents } = answered ?? views.at(-1) ?? { at: new Date(), documents: documentsAtHand }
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

/** Whoever has read the news knows them. */
export const withNews = (seen: readonly Seen[], { fact: _, ...news }: News) => [
  ...seen.filter(({ _id, part }) => _id !== news._id || part !== news.part),
  news,
]
