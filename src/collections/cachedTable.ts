import type { CollectionName } from '@/both/collectionNames'
import { Query, type Stored } from '@/both/query'
import { queryKey, selectorOf, type FindArguments, type Selector } from '@/both/selector'
import type { ReadTable } from '@/both/tables'
import { DocumentStore } from './documentStore'
import { Live } from './live'
import { Shared } from './shared'

class LiveQuery extends Live<readonly Stored[]> {
  constructor(readonly query: Query) {
    super(before => query.answer(before))
  }
}

const idOf = (selector: Selector) =>
  typeof selector._id === 'string' && Object.keys(selector).length === 1 ? selector._id : undefined

/**
 * A collection with live queries: effects that read a result run again when it changes. Equal queries share one result.
 */
export class CachedTable<D extends Stored> implements ReadTable<D> {
  readonly store = new DocumentStore()
  private readonly queries = new Shared<LiveQuery>()
  private readonly singles = new Shared<Live<Stored | undefined>>()

  constructor(readonly collection: CollectionName) {}

  find(...question: FindArguments) {
    const [selector, options = {}] = [selectorOf(question), question[1]]
    const make = () => new LiveQuery(new Query(this.store, selector, options))
    return this.queries.getOrCreate(queryKey([selector, options]), make).read() as readonly D[]
  }

  findOne(...question: FindArguments) {
    const [selector, options] = [selectorOf(question), question[1]]
    const id = idOf(selector)
    if (id !== undefined && !options) return this.findById(id)
    return this.find(selector, { ...options, limit: 1 })[0]
  }

  count(...question: [Selector?]) {
    return this.find(...question).length
  }

  /** Updates the queries, and returns the queries whose result may have changed. */
  updateQueries(): Live<unknown>[] {
    const changes = this.store.takeChanges()
    const singles = changes.flatMap(({ before, after }) => this.singles.get((after ?? before)!._id) ?? [])
    return [...singles, ...this.queries.all().filter(({ query }) => query.applyChanges(changes))]
  }

  private findById(id: string) {
    return this.singles.getOrCreate(id, () => new Live(() => this.store.documents.get(id))).read() as
      D | undefined
  }
}
