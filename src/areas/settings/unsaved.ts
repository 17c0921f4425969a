import { createRegistry } from '@/kit/forms/registry'

/** Lets each form tell its group whether it has unsaved changes. */
export const unsaved = createRegistry<() => boolean>('unsaved')
