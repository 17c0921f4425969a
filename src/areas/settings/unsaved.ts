import { gathering } from '@/kit/forms/gathering'

/** Lets each form tell its group whether it has unsaved changes. */
export const unsaved = gathering<() => boolean>('unsaved')
