import { progressMethods } from './progress'

/**
 * Bodies that run twice: on the page at once, as a prediction, and on the server, whose outcome holds. They
 * check no rights; the server does that before it runs them.
 */
export const sharedMethods = { ...progressMethods }

export type SharedMethodName = keyof typeof sharedMethods
