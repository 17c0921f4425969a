import type { CountName, PublicationArgs, PublicationName, PublishedCollection } from '@/both/contract'
import type { DocumentOf } from '@/both/documents'
import type { Caller } from './caller'

export type Delivery<N extends PublicationName> = {
  readonly [C in PublishedCollection<N>]?: readonly DocumentOf<C>[]
} & { readonly counts?: Readonly<Record<CountName<N>, number>> }

/**
 * Runs again whenever one of its reads of `db` has another answer. A read that names its `fields` hears of no
 * others, which spares everybody who follows it.
 */
type Body<N extends PublicationName> = (caller: Caller, ...args: PublicationArgs<N>) => Delivery<N>
export type PublicationTable = { [N in PublicationName]: Body<N> }

export const definePublications = <N extends PublicationName>(table: Pick<PublicationTable, N>) => table
