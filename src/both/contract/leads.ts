import { z } from 'zod'
import { added, id, idOf, list, method, moment, publication, text, type Shape } from './define'
import { pageAdded } from './lists'

/** Somebody who began to sign up as a client and did not get to the end. */
export const leadShape = z.looseObject({
  _id: idOf('Leads'),
  professionalId: id,
  name: z.string().optional(),
  surname: z.string().optional(),
  email: z.string().optional(),
  /** The plan or add-on that was chosen. */
  product: z.looseObject({ name: z.string().optional() }).optional(),
  /** The stage reached, or "limit_vacancies". */
  type: z.string().optional(),
  /** What the card provider said to whoever got as far as the payment. */
  paymentError: z.string().optional(),
  createdAt: moment.optional(),
})
export type Lead = Shape<typeof leadShape>

/** Who began within it, both ends included. */
const period = z.object({ from: moment.optional(), until: moment.optional() })

const cell = z.union([text(), z.number(), z.null()]).optional()

export const methods = {
  /** The rows, whose fields become the columns, and the file's name. Gives what `readFile` takes, once. */
  export2CSV: method('team', [list(z.record(text(200), cell), 100_000), text(200)], text(100)),
  /** The same of all leads of a period. */
  exportLeads: method('owner', [period], text(100)),
  readFile: method('team', [text(100)], z.string()),
}

export const publications = {
  /** By their names; also how many there are in the period, whatever is looked for. */
  allLeads: publication('team', [pageAdded, added(period, {})], ['Leads'], ['found', 'inPeriod']),
}
