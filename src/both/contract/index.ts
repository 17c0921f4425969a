/**
 * All methods and publications of the server, joined from the files of this folder, and the types of their arguments
 * and results. The page uses them with `call` and `subscribe`, and the server checks the arguments.
 */
import type { z } from 'zod'
import { mergeExports } from '../mergeExports'
import * as all from './all'

// The page imports only types from this folder. Lint checks that.
export const methods = mergeExports(all, 'methods')
export const publications = mergeExports(all, 'publications')

export type Methods = typeof methods
export type MethodName = keyof Methods
export type MethodArgs<N extends MethodName> = Extract<z.input<Methods[N]['args']>, unknown[]>
/** The arguments after the check on the server. Missing arguments have been replaced by their defaults. */
export type CheckedArgs<N extends MethodName> = Extract<z.output<Methods[N]['args']>, unknown[]>
export type MethodResult<N extends MethodName> = z.output<Methods[N]['result']>

export type Publications = typeof publications
export type PublicationName = keyof Publications
export type PublicationArgs<N extends PublicationName> = Extract<z.input<Publications[N]['args']>, unknown[]>
export type PublishedCollection<N extends PublicationName> = Publications[N]['collections'][number]
export type CountName<N extends PublicationName> = Publications[N]['counts'][number]
