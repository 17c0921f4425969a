import { copy } from '@/both/frozen'
import { sessionKey } from '@/core/session'
import type { Values } from './answers'

interface Draft {
  path: string
  values: Values
}

const draft = sessionKey<Draft>('signUpDraft')

const KEPT = 'sign-up'
const isReloaded = performance
  .getEntriesByType?.('navigation')
  .some(entry => (entry as PerformanceNavigationTiming).type !== 'navigate')
// A link that is opened anew, perhaps by somebody else on the same device, begins empty.
if (!isReloaded) sessionStorage.removeItem(KEPT)

/** Whoever comes back goes on with the same answers. The password is in memory alone, and a reload asks for it again. */
export const keepDraft = (path: string, values: Values) => {
  draft.set({ path, values: copy(values) })
  const password = values.password && ''
  sessionStorage.setItem(KEPT, JSON.stringify({ path, values: { ...values, password } }))
}

export const draftFor = (path: string): Values | undefined => {
  const found = draft.value ?? (JSON.parse(sessionStorage.getItem(KEPT) ?? 'null') as Draft | null)
  return found?.path === path ? copy(found.values) : undefined
}

export const forgetDraft = () => {
  draft.clear()
  sessionStorage.removeItem(KEPT)
}
