import { watch } from 'vue'
import { copy } from '@/both/frozen'
import type { SessionKey } from '@/core/session'

interface Form<Values> {
  readonly start: Values
  readonly values: Values
  readonly dirty: boolean
  resume(left: { start: Values; values: Values }): void
}

/**
 * What is typed into a form for something new stays on this device until it is sent or given up. Gives the function
 * that goes on with it, for when the form opens.
 */
export const keepTyped = <Values extends object>(
  form: Form<Values>,
  key: () => SessionKey<Values> | undefined,
) => {
  watch(
    () => form.dirty && copy(form.values),
    typed => key()?.set(typed || undefined),
  )
  return () => {
    const left = key()?.value
    if (left) form.resume({ start: form.start, values: { ...form.start, ...left } })
  }
}
