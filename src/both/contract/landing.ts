import { z } from 'zod'
import { EIGHT, MOST_COLUMNS } from '../landing'
import { addedLater, done, id, idOf, limited, list, method, publication, text, type Shape } from './define'

/** Declares eight numbered fields, such as `item1` to `item8`. */
const eight = <Name extends string, Field extends z.ZodType>(name: Name, field: Field) =>
  Object.fromEntries(EIGHT.map(at => [name + at, field])) as {
    [Key in `${Name}${(typeof EIGHT)[number]}`]: Field
  }

/**
 * A line of a price column. `checked` is true if the line is marked as included, false if it is marked as not included,
 * and null without a mark.
 */
const line = z.object({ checked: z.boolean().nullable(), description: text(200) })
export type PriceLine = Shape<typeof line>

const column = z.object({
  id,
  name: text(200),
  description: text(2000),
  /** The former price, which the page shows crossed out. As typed, or empty. */
  oldPrice: text(20),
  recommended: z.boolean(),
  ...eight('item', line),
})

/** The plan or add-on of a price column, as it was when the column was added. */
const product = z.object({
  id,
  name: z.string(),
  price: z.union([z.string(), z.number()]),
  /** The months between two charges. "-1": paid once. */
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
  /** The address of a video on YouTube or Vimeo, as typed. */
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

/** The public page as its editor sends it. Products only have an id: the server adds their other data. */
const edited = texts.extend({
  pricing: addedLater(
    list(column.extend({ plan: z.object({ id: idOf('SubscriptionPlans') }) }), MOST_COLUMNS),
    [],
  ),
  transformations: z.object(eight('transformation', idOf('Images').optional())),
})
export type EditedLanding = Shape<typeof edited>

export const methods = {
  /** The last argument is the page as it was when the user began to edit it. */
  updateLandingPage: method('owner', [edited, idOf('Professionals'), addedLater(edited)], done),
}

export const publications = {
  /** The pictures on the public page of this subdomain. */
  transformationImg: publication(limited('pageLoads', 'anyone'), [text(100).optional()], ['Images']),
}
