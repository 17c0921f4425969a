import { randomBytes } from 'node:crypto'
import { toCsv } from '@/both/csv'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../connection/refuse'
import { signedIn, teamOf } from '../../connection/rights'
import { db } from '../../store/store'

const MINUTE = 60_000
/** Files on their way to whoever has asked for them. */
const written = new Map<string, { userId: string; text: string }>()

export const methods = defineMethods({
  export2CSV(caller, rows) {
    const userId = signedIn(caller)
    const titles = [...new Set(rows.flatMap(Object.keys))]
    const columns = titles.map(title => ({ title, value: (row: (typeof rows)[number]) => row[title] }))
    const token = randomBytes(24).toString('base64url')
    written.set(token, { userId, text: titles.length ? toCsv(rows, columns) : '' })
    setTimeout(() => written.delete(token), MINUTE).unref()
    return token
  },
  readFile(caller, token) {
    const file = written.get(token)
    if (file?.userId !== signedIn(caller)) {
      return refuse('notFound', 'Este archivo ya no está disponible. Vuelve a exportarlo.')
    }
    written.delete(token)
    return file.text
  },
})

export const publications = definePublications({
  /** The owner's matter, like all that is sold. */
  allLeads: caller =>
    caller.role === 'professional' ? { Leads: db.Leads.find({ professionalId: teamOf(caller) }) } : {},
})
