import { createRegistry } from '@/kit/forms/registry'

/** Lets each form of the settings tell its `SettingsGroup` whether it has unsaved changes. */
export const unsaved = createRegistry<() => boolean>('unsaved')
