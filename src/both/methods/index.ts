import { defineSharedMethods } from './define'

/**
 * Bodies that run twice: on the page at once, as a prediction, and on the server, whose outcome holds. They
 * check no rights; the server does that before it runs them.
 */
export const sharedMethods = defineSharedMethods({})

export type SharedMethodName = keyof typeof sharedMethods
