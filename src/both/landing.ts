import type { Professional } from './contract/core'
import type { EditedLanding, Landing, ShownProduct } from './contract/landing'
import type { Addon, Plan } from './contract/products'

export const MOST_COLUMNS = 8
/** The numbers in the names of fields such as `item1` to `item8`. */
export const EIGHT = [1, 2, 3, 4, 5, 6, 7, 8] as const
export const QUESTIONS = ['one', 'two', 'three', 'four', 'five', 'six'] as const

const QUESTION = { q: '', a: '' }

/** The landing page of a new business. Also contains the defaults for fields that old landing pages lack. */
export const EMPTY_LANDING: Landing = {
  h1: '',
  h2: '',
  h3: '',
  youtubeURL: '',
  pricing: [],
  transformations: {},
  faq: {
    h1: '',
    one: QUESTION,
    two: QUESTION,
    three: QUESTION,
    four: QUESTION,
    five: QUESTION,
    six: QUESTION,
  },
}

/**
 * Returns the landing page of a business. Completes old landing pages, which may have empty texts instead of columns or
 * pictures, and columns without ids.
 */
export const landingOf = ({ landingInfo }: Pick<Professional, 'landingInfo'>): Landing => ({
  ...EMPTY_LANDING,
  ...landingInfo,
  faq: { ...EMPTY_LANDING.faq, ...landingInfo?.faq },
  pricing: (landingInfo?.pricing || []).map((column, at) => ({ ...column, id: column.id ?? `column${at}` })),
  transformations: Object.fromEntries(
    Object.entries(landingInfo?.transformations ?? {}).filter(([, id]) => id),
  ),
})

/** Returns the landing page in the form in which its editor sends it. */
export const asEdited = (landing: Landing): EditedLanding => ({
  ...landing,
  pricing: landing.pricing.map(column => ({ ...column, plan: { id: column.plan.id } })),
})

/** Returns the fields of a plan that the landing page stores. */
export const planAsShown = ({ _id: id, name, price, currency, frecuency, ...plan }: Plan): ShownProduct => {
  return { id, name, price, currency, frecuency, firstMonthExtra: plan.firstMonthExtra }
}
export const addonAsShown = ({ _id: id, name, price, currency }: Addon): ShownProduct => {
  return { id, name, price, currency, frecuency: '-1' }
}
