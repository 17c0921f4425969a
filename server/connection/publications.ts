import type { CountName, PublicationArgs, PublicationName, PublishedCollection } from '@/both/contract'
import type { DocumentOf } from '@/both/documents'
import type { Caller } from '../rights/caller'

export type Delivery<N extends PublicationName> = {
  readonly [C in PublishedCollection<N>]?: readonly DocumentOf<C>[]
} & { readonly counts?: Readonly<Record<CountName<N>, number>> }

/**
 * Returns the documents that a subscription gets. The function runs again whenever the result of one of its queries
 * changes. Name the `fields` that a query needs, so that changes of other fields cause no new run.
 */
type Body<N extends PublicationName> = (caller: Caller, ...args: PublicationArgs<N>) => Delivery<N>
export type PublicationTable = { [N in PublicationName]: Body<N> }

export const definePublications = <N extends PublicationName>(table: Pick<PublicationTable, N>) => table
