import { z } from 'zod'
import { addedLater, id, idOf, list, method, moment, publication, text, type Shape } from './define'
import { pageAdded } from './lists'

/** A person who began to sign up as a client, but did not finish. */
export const leadShape = z.looseObject({
  _id: idOf('Leads'),
  professionalId: id,
  name: z.string().optional(),
  surname: z.string().optional(),
  email: z.string().optional(),
  /** The plan or add-on that was chosen. */
  product: z.looseObject({ name: z.string().optional() }).optional(),
  /** The last stage that was reached: see `LEAD_STAGES`. */
  type: z.string().optional(),
  /** The error of the card provider, if the payment failed. */
  paymentError: z.string().optional(),
  createdAt: moment.optional(),
})
export type Lead = Shape<typeof leadShape>

/** The period in which the leads began to sign up. Includes `from` and `until`. */
const period = z.object({ from: moment.optional(), until: moment.optional() })

const cell = z.union([text(), z.number(), z.null()]).optional()

export const methods = {
  /**
   * Converts rows to a CSV file, with a column for each of their fields. Arguments: the rows, and the file name.
   * Returns a key for `readFile`.
   */
  export2CSV: method('team', [list(z.record(text(200), cell), 100_000), text(200)], text(100)),
  /** Exports all leads of a period to a CSV file. Returns a key for `readFile`. */
  exportLeads: method('owner', [period], text(100)),
  /** Returns the content of an exported file, and deletes the file. */
  readFile: method('team', [text(100)], z.string()),
}

export const publications = {
  /**
   * One page of the leads of a period, sorted by name. `found` is the number of matches, `inPeriod` the number of all
   * leads in the period.
   */
  allLeads: publication('team', [pageAdded, addedLater(period, {})], ['Leads'], ['found', 'inPeriod']),
}
