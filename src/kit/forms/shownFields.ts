import type { Option } from '../inputs/options'
import { createRegistry } from './registry'

/** A field on the screen, with the texts by which users know it. */
export interface ShownField {
  label: string
  value: unknown
  options?: readonly Option<unknown>[]
}
const fields = createRegistry<() => ShownField>('fields')

/** For forms: returns a function that reads the labels and values of the fields inside. */
export const useShownFields = () => {
  const shown = fields.collect()
  return () => [...shown].map(read => read())
}
/** For fields: `read` returns what the field shows now. */
export const useShownField = (read: () => ShownField) => fields.register(read)
