import { progressMethods } from './progress'

/**
 * The methods that run twice. The page runs them at once, to show the expected result without waiting. The server runs
 * them when the call arrives, and its result replaces that of the page. These functions do not check whether the caller
 * may do this: the server does so before.
 */
export const sharedMethods = { ...progressMethods }

export type SharedMethodName = keyof typeof sharedMethods
