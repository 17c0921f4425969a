/** A status that is shown as a colored chip. `classesOfChip` returns its CSS classes. */
export interface StatusChip {
  kind: 'ok' | 'neutral' | 'warning' | 'error' | 'primary'
  text: string
}

const CHIP_CLASSES = {
  ok: 'chip-status-ok size-chip-s chip-s',
  neutral: 'chip-status-neutral size-chip-s chip-s',
  warning: 'chip-status-warning size-chip-s chip-s',
  error: 'chip-status-error size-chip-s chip-s',
  primary: 'badge badge-primary',
}
export const classesOfChip = ({ kind }: StatusChip) => CHIP_CLASSES[kind]
