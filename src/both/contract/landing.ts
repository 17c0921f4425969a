import { z } from 'zod'
import { EIGHT, MOST_COLUMNS } from '../landing'
import { added, done, id, idOf, limited, list, method, publication, text, type Shape } from './define'

/** Eight of each: the lines of a price column, and the pictures. */
const eight = <Name extends string, Field extends z.ZodType>(name: Name, field: Field) =>
  Object.fromEntries(EIGHT.map(at => [name + at, field])) as {
    [Key in `${Name}${(typeof EIGHT)[number]}`]: Field
  }

/** With a mark for what is included or not, or without any. */
const line = z.object({ checked: z.boolean().nullable(), description: text(200) })
export type PriceLine = Shape<typeof line>

const column = z.object({
  id,
  name: text(200),
  description: text(2000),
  /** As typed; empty where there was none. */
  oldPrice: text(20),
  recommended: z.boolean(),
  ...eight('item', line),
})

/** What is shown of a plan or an add-on, as it was when the column was added. */
const product = z.object({
  id,
  name: z.string(),
  price: z.union([z.string(), z.number()]),
  /** The months between two charges; "-1" for what is paid once. */
  frecuency: z.union([z.string(), z.number()]),
  currency: z.string().optional(),
  firstMonthExtra: z.union([z.string(), z.number()]).nullish(),
})
export type ShownProduct = Shape<typeof product>

const question = z.object({ q: text(300), a: text(2000) })
const texts = z.object({
  h1: text(200),
  h2: text(300),
  h3: text(2000),
  /** On YouTube or Vimeo, as typed. */
  youtubeURL: text(2000),
  faq: z.object({
    h1: text(200),
    one: question,
    two: question,
    three: question,
    four: question,
    five: question,
    six: question,
  }),
})

/** The public page of a business. */
export const landingShape = texts.extend({
  pricing: z.array(column.extend({ plan: product })),
  transformations: z.object(eight('transformation', z.string().optional())),
})
export type Landing = Shape<typeof landingShape>
export type PriceColumn = Landing['pricing'][number]

/** As its editor sends it: of what a column sells, the server knows all but the id. */
const edited = texts.extend({
  pricing: added(
    list(column.extend({ plan: z.object({ id: idOf('SubscriptionPlans') }) }), MOST_COLUMNS),
    [],
  ),
  transformations: z.object(eight('transformation', idOf('Images').optional())),
})
export type EditedLanding = Shape<typeof edited>

export const methods = {
  /** The last is what the editor began with. */
  updateLandingPage: method('owner', [edited, idOf('Professionals'), added(edited)], done),
}

export const publications = {
  /** The pictures on the page of this sub-domain. */
  transformationImg: publication(limited('opening', 'anyone'), [text(100).optional()], ['Images']),
}
