import type { z } from 'zod'
import { together } from '../together'
import * as all from './all'

// The page imports only types from this folder.
export const methods = together(all, 'methods')
export const publications = together(all, 'publications')

export type Methods = typeof methods
export type MethodName = keyof Methods
export type MethodArgs<N extends MethodName> = Extract<z.input<Methods[N]['args']>, unknown[]>
/** As they reach the server, from whatever version of the page. */
export type CheckedArgs<N extends MethodName> = Extract<z.output<Methods[N]['args']>, unknown[]>
export type MethodResult<N extends MethodName> = z.output<Methods[N]['result']>

export type Publications = typeof publications
export type PublicationName = keyof Publications
export type PublicationArgs<N extends PublicationName> = Extract<z.input<Publications[N]['args']>, unknown[]>
export type PublishedCollection<N extends PublicationName> = Publications[N]['collections'][number]
export type CountName<N extends PublicationName> = Publications[N]['counts'][number]
