import type { z } from 'zod'
import * as accounts from './accounts'
import * as core from './core'

// Every area's declarations come together here. The page imports only types from this folder.
export const methods = { ...core.methods, ...accounts.methods }
export const publications = { ...core.publications, ...accounts.publications }

export type Methods = typeof methods
export type MethodName = keyof Methods
export type MethodArgs<N extends MethodName> = Extract<z.input<Methods[N]['args']>, unknown[]>
export type MethodResult<N extends MethodName> = z.output<Methods[N]['result']>

export type Publications = typeof publications
export type PublicationName = keyof Publications
export type PublicationArgs<N extends PublicationName> = Extract<z.input<Publications[N]['args']>, unknown[]>
export type PublishedCollection<N extends PublicationName> = Publications[N]['collections'][number]
export type CountName<N extends PublicationName> = Publications[N]['counts'][number]
