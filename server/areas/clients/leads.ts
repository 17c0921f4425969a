import { randomBytes } from 'node:crypto'
import { toCsv } from '@/both/csv'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../connection/refuse'
import { signedIn, teamOf } from '../../connection/rights'
import { db } from '../../store/store'

const MINUTE = 60_000
/** Every row gets every column, so that few rows with many different fields make a huge table. */
const MOST_CELLS = 500_000

/** Files on their way to whoever has asked for them, one for each person. */
const written = new Map<string, { token: string; text: string }>()

export const methods = defineMethods({
  export2CSV(caller, rows) {
    const userId = signedIn(caller)
    const titles = [...new Set(rows.flatMap(Object.keys))]
    if (titles.length * rows.length > MOST_CELLS)
      refuse('tableTooLarge', 'Esta tabla es demasiado grande para exportarla de una vez.')
    const columns = titles.map(title => ({ title, value: (row: (typeof rows)[number]) => row[title] }))
    const file = {
      token: randomBytes(24).toString('base64url'),
      text: titles.length ? toCsv(rows, columns) : '',
    }
    written.set(userId, file)
    setTimeout(() => written.get(userId) === file && written.delete(userId), MINUTE).unref()
    return file.token
  },
  readFile(caller, token) {
    const userId = signedIn(caller)
    const file = written.get(userId)
    if (file?.token !== token)
      return refuse('notFound', 'Este archivo ya no está disponible. Vuelve a exportarlo.')
    written.delete(userId)
    return file.text
  },
})

export const publications = definePublications({
  /** The owner's matter, like all that is sold. */
  allLeads: caller =>
    caller.role === 'professional' ? { Leads: db.Leads.find({ professionalId: teamOf(caller) }) } : {},
})
