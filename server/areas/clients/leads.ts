import { randomBytes } from 'node:crypto'
import type { Lead } from '@/both/contract/leads'
import { toCsv } from '@/both/csv'
import { datesIn } from '@/both/dateForms'
import { leadStage } from '@/both/leadStages'
import { nameOf } from '@/both/people'
import { sortRows } from '@/both/sortRows'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../rights/refuse'
import { ownerOnly, signedIn, teamOf } from '../../rights/rights'
import { pageOf } from '../../store/pages'
import { db } from '../../store/store'
import { textInAny } from '../../texts'
import { zoneOf } from '../../time/timeZones'

const MINUTE = 60_000
/**
 * The largest number of cells in an exported table. Every row gets the columns of all rows, so a few rows with many
 * different fields would make a huge table.
 */
const MOST_CELLS = 500_000

/** The last exported file of each user, by user id. It is deleted once it was read. */
const exportedFiles = new Map<string, { token: string; text: string }>()

/** Stores a file for a minute, and returns the token that the page needs to read the file. */
function storeExport(caller: Caller, text: string) {
  const userId = signedIn(caller)
  const file = { token: randomBytes(24).toString('base64url'), text }
  exportedFiles.set(userId, file)
  setTimeout(() => exportedFiles.get(userId) === file && exportedFiles.delete(userId), MINUTE).unref()
  return file.token
}

export const methods = defineMethods({
  export2CSV(caller, rows) {
    const titles = [...new Set(rows.flatMap(Object.keys))]
    if (titles.length * rows.length > MOST_CELLS) refuse('tableTooLarge')
    const columns = titles.map(title => ({ title, value: (row: (typeof rows)[number]) => row[title] }))
    return storeExport(caller, titles.length ? toCsv(rows, columns) : '')
  },
  exportLeads: (caller, period) =>
    storeExport(
      caller,
      toCsv(findLeads(ownerOnly(caller)._id, period), exportedColumns(zoneOf(caller.userId))),
    ),
  readFile(caller, token) {
    const userId = signedIn(caller)
    const file = exportedFiles.get(userId)
    if (file?.token !== token) return refuse('notFound')
    exportedFiles.delete(userId)
    return file.text
  },
})

interface Period {
  from?: Date
  until?: Date
}
const findLeads = (professionalId: string, { from, until }: Period) => {
  const createdAt = { ...(from && { $gte: from }), ...(until && { $lte: until }) }
  const inPeriod = Object.keys(createdAt).length ? { createdAt } : {}
  return sortRows(db.Leads.find({ professionalId, ...inPeriod }), nameOf, false, 'es')
}

const exportedType = ({ type }: Lead) => {
  const stage = leadStage(type)
  return stage ? `Abandono/dejo el registro en: ${stage[1]}` : 'Límite de plazas'
}

/** The columns of the exported leads. They are always in Spanish. `timeZone` is for the dates. */
const exportedColumns = (timeZone: string) => {
  const { shortDay } = datesIn('es', timeZone)
  return [
    { title: 'Nombre', value: ({ name }: Lead) => name },
    { title: 'Apellidos', value: ({ surname }: Lead) => surname },
    { title: 'Email', value: ({ email }: Lead) => email },
    { title: 'Producto', value: ({ product }: Lead) => product?.name },
    { title: 'Fecha', value: ({ createdAt }: Lead) => shortDay(createdAt) || '--' },
    { title: 'Tipo', value: exportedType },
  ]
}

const stageText = ({ type }: Lead) => {
  const stage = leadStage(type)
  const key = stage ? (`leads.stages.${stage[0]}` as const) : 'leads.LIMITVACANCIES'
  return textInAny(key)
}

export const publications = definePublications({
  /** Returns nothing to collaborators: only the owner sees sales. */
  allLeads(caller, page, period) {
    if (caller.role !== 'professional') return {}
    const leads = findLeads(teamOf(caller), period)
    const { found, count } = pageOf(leads, page, {
      text: lead => [nameOf(lead), lead.email, lead.product?.name, stageText(lead)].join('\n'),
      columns: { name: nameOf, product: ({ product }) => product?.name, typeLead: stageText },
    })
    return { Leads: found, counts: { found: count, inPeriod: leads.length } }
  },
})
