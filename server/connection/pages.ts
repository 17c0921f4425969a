import { AsyncLocalStorage } from 'node:async_hooks'
import { randomId } from '@/both/ids'
import type { Line } from './caller'

const pages = new AsyncLocalStorage<Line>()

/** What happens in here is done from this page, also after it has waited. */
export const doneFrom = <T>(page: Line, work: () => T): T => pages.run(page, work)

/** What falls due by itself is done from none. */
export const presentPage = () => pages.getStore()

const ids = new WeakMap<Line, string>()
/** Tells the page from others of the same person, for as long as it stays connected. */
export const idOfPage = (page: Line) => {
  const id = ids.get(page) ?? randomId()
  ids.set(page, id)
  return id
}
