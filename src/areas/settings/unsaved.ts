import { gathering } from '@/kit/forms/gathering'

/** Whether each form of a group holds what is not saved yet. */
export const unsaved = gathering<() => boolean>('unsaved')
