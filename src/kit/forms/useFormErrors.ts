/**
 * The errors of a form: those that `validate` finds in its values, and the last error of the server for one of its
 * fields. The screen shows no errors before the first attempt to submit. Used by `useForm`.
 */
import { computed, shallowRef, type Ref } from 'vue'
import { isSame } from '@/both/edits'
import { copy } from '@/both/frozen'
import { reasonOf, showError } from '../messages/showError'
import { toast } from '../messages/toasts'
import { focusFirstError } from './focusFirstError'
import { useInvalidInputs } from './invalidInputs'

export type Errors<Values> = Partial<Record<keyof Values, string | false>>

export const useFormErrors = <Values extends object>(
  values: Readonly<Ref<Values>>,
  validate?: (values: Values) => Errors<Values>,
) => {
  const serverError = shallowRef<{ field: keyof Values; value: unknown; reason: string }>()
  const allErrors = computed((): Errors<Values> => {
    const errors: Errors<Values> = validate?.(values.value) ?? {}
    if (!serverError.value) return errors
    const { field, value, reason } = serverError.value
    return { ...errors, [field]: errors[field] || (isSame(values.value[field], value) && reason) }
  })
  const hasInvalidInput = useInvalidInputs()
  const isValid = computed(() => !hasInvalidInput() && !Object.values(allErrors.value).some(Boolean))

  /** The values and errors of the last attempt to submit, until it succeeds. */
  const lastAttempt = shallowRef<{ values: Values; errors: Errors<Values> }>()
  /**
   * The errors on the screen. There are none before the first attempt to submit. A field that appears after the attempt
   * shows its error only when the user has changed it.
   */
  const errors = computed((): Errors<Values> => {
    const { value: before } = lastAttempt
    if (!before) return {}
    const isShown = (field: keyof Values) =>
      !!before.errors[field] ||
      serverError.value?.field === field ||
      !isSame(values.value[field], before.values[field])
    const due = Object.entries(allErrors.value).filter(([field]) => isShown(field as keyof Values))
    return Object.fromEntries(due) as Errors<Values>
  })

  return {
    errors,
    isValid,
    hasInvalidInput,
    /** Call this at each attempt to submit. */
    show: () => void (lastAttempt.value = { values: copy(values.value), errors: allErrors.value }),
    hide: () => void (lastAttempt.value = undefined),
    /** Focuses the first field with an error. If no field shows an error, a toast does. */
    async focusFirst() {
      const reason = Object.values(allErrors.value).find(text => !!text)
      if (!(await focusFirstError()) && reason) toast(String(reason), { kind: 'error' })
    },
    /** Shows an error of the server at a field, until the user changes the value. */
    async showServerError(field: keyof Values, error: unknown) {
      serverError.value = { field, value: copy(values.value)[field], reason: reasonOf(error) }
      // If the field is hidden, a toast shows the error.
      if (!(await focusFirstError())) showError(error)
    },
  }
}
