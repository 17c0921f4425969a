import type { Option } from '../inputs/options'
import { gathering } from './gathering'

/** A field as people know it: by its label, and by the words of its options. */
export interface ShownField {
  label: string
  value: unknown
  options?: readonly Option<unknown>[]
}
const fields = gathering<() => ShownField>('fields')

/** For questions about what the fields below a form hold. */
export const useShownFields = () => {
  const shown = fields.gather()
  return () => [...shown].map(read => read())
}
export const useShownField = (read: () => ShownField) => fields.tell(read)
