import { isSame } from '@/both/edits'
import { fullName } from '@/both/people'
import type { Table } from '@/both/tables'
import type { Caller } from '../../rights/caller'
import { refuse } from '../../rights/refuse'
import { professionalSide } from '../../rights/rights'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { onDue, schedule } from '../../work/dueWork'
import { mailAuthor } from './authorMails'
import { put, waiting, type Item } from './items'

/**
 * Throws if the author has submitted a newer version of the item than the caller has read. `versionRead`: when the
 * version that the caller has read was submitted. Pages of older versions of the application do not send `versionRead`.
 */
export function checkVersionRead(item?: Item, versionRead?: Date | null) {
  if (versionRead === undefined || isSame(item?.handedInAt ?? null, versionRead)) return
  refuse('handedInAgain')
}

/**
 * Items that the team's owner has discarded, or whose approved version was deleted. Their authors can continue with
 * them.
 */
export const sentBack = db.SentBack as unknown as Table<Item>
/** How long an item that was sent back is kept for its author, in ms. */
const KEPT_FOR = 92 * 24 * 3_600_000
onDue<string>('forgetSentBack', _id => void sentBack.remove(_id))

/**
 * Removes an item from the queue for approval, because it was discarded or its approved version was deleted. If the
 * caller is not the author, the author gets a mail, and can edit the item and submit it again.
 */
export function sendBack(caller: Caller, item: Item, how: 'discarded' | 'deleted') {
  waiting.remove(item._id)
  const by = professionalSide(caller)
  if (item.owner === by._id) return
  put(sentBack, item)
  const at = new Date(now().getTime() + KEPT_FOR)
  schedule({ kind: 'forgetSentBack', key: item._id, at, payload: item._id })
  mailAuthor(item, fullName(by), how)
}
