import { copy } from '@/both/frozen'
import { windowKey } from '@/core/session'
import type { Values } from './answers'

interface Draft {
  path: string
  values: Values
}

const draft = windowKey<Draft>('sign-up')

/**
 * Keeps the answers, so that a visitor who returns can continue. The password is only kept in memory, and is lost at a
 * reload.
 */
export const keepDraft = (path: string, values: Values) => {
  const password = values.password && ''
  draft.set({ path, values: copy(values) }, { path, values: { ...values, password } })
}

export const draftFor = (path: string): Values | undefined =>
  draft.value?.path === path ? copy(draft.value.values) : undefined

export const forgetDraft = () => draft.set(undefined)
