import { progressMethods } from './progress'

/**
 * The methods that run twice. The page runs them at once, to show the expected result without waiting. The server runs
 * them when the call arrives, and the page then shows the result of the server. The methods do not check permissions:
 * the server does this before it runs them.
 */
export const sharedMethods = { ...progressMethods }

export type SharedMethodName = keyof typeof sharedMethods
