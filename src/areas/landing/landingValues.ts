/** Converts the stored landing page of a business to the values of its form, and back. */
import type { Landing, PriceColumn, ShownProduct } from '@/both/contract/landing'
import type { Professional } from '@/both/contract/core'
import { randomId } from '@/both/ids'
import { EIGHT, landingOf } from '@/both/landing'

/** A column of the price table, as edited in the form. `product` is undefined until the user selects a product. */
export type ColumnDraft = Omit<PriceColumn, 'id' | 'plan'> & { product?: string }

const NO_LINE = { checked: null, description: '' }
export const EMPTY_DRAFT: ColumnDraft = {
  name: '',
  description: '',
  oldPrice: '',
  recommended: false,
  item1: NO_LINE,
  item2: NO_LINE,
  item3: NO_LINE,
  item4: NO_LINE,
  item5: NO_LINE,
  item6: NO_LINE,
  item7: NO_LINE,
  item8: NO_LINE,
}

/** Whether a new column has a product or a text. Spaces do not count, because users could not find them. */
export const hasContent = ({ product, name, oldPrice, description, ...column }: ColumnDraft) => {
  const lines = EIGHT.map(at => column[`item${at}`].description)
  return [product, name, oldPrice, description, ...lines].some(text => text?.trim())
}

export type LandingValues = Omit<Landing, 'transformations'> & {
  photos: (string | undefined)[]
  draft: ColumnDraft
}

export const landingValues = (own: Professional): LandingValues => {
  const { transformations, ...landing } = landingOf(own)
  return { ...landing, photos: EIGHT.map(at => transformations[`transformation${at}`]), draft: EMPTY_DRAFT }
}

export const landingOfForm = ({ photos, draft: _, ...landing }: LandingValues): Landing => ({
  ...landing,
  transformations: Object.fromEntries(
    EIGHT.flatMap(at => (photos[at - 1] ? [[`transformation${at}`, photos[at - 1]]] : [])),
  ),
})

export const columnOf = ({ product: _, ...texts }: ColumnDraft, plan: ShownProduct): PriceColumn => ({
  ...texts,
  id: randomId(),
  plan,
})

export const draftOf = ({ id: _, plan, ...texts }: PriceColumn): ColumnDraft => ({
  ...texts,
  product: plan.id,
})
