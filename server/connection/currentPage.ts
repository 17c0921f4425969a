/**
 * Remembers from which page the running code was requested, also after an `await`.
 */
import { AsyncLocalStorage } from 'node:async_hooks'
import { randomId } from '@/both/ids'
import type { PageConnection } from '../rights/caller'

const pages = new AsyncLocalStorage<PageConnection>()

/** Runs `work`, and remembers that this page has requested it. */
export const runAsPage = <T>(page: PageConnection, work: () => T): T => pages.run(page, work)

/** Returns the page that requested the running work. Undefined for work that the server does on its own. */
export const currentPage = () => pages.getStore()

const ids = new WeakMap<PageConnection, string>()
/**
 * Returns an id that distinguishes the page from other pages of the same user. The id changes when the page reconnects.
 */
export const pageIdOf = (page: PageConnection) => {
  const id = ids.get(page) ?? randomId()
  ids.set(page, id)
  return id
}
