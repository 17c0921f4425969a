import { ref, watch } from 'vue'
import type { Automation } from '@/both/contract/automations'
import { useForm, type FormOptions } from '@/kit/forms'
import type { Choices } from './choices'
import { findProblems, readAutomations, type AutomationValues, type OptionType } from './values'

interface Values extends AutomationValues {
  /** The name of a new tag. Empty if the automations belong to a plan, an add-on or an existing tag. */
  name: string
  /** The stored automations from which the form was filled. The server needs them to detect changes by other users. */
  stored: Automation[]
}

type Options<Result> = FormOptions<Values, Result> & {
  choices: Choices
  storedAutomations: () => readonly Automation[]
  offered: () => readonly OptionType[]
  findNameProblem?: (name: string) => string | false
  /** Returns the default text for the automation that sends a welcome message. */
  defaultMessage?: () => string
}

/**
 * The form of `editAutomationsModal` and `editAutomationsAddonsModal`. Each time the dialog opens, the form is filled
 * as soon as all options have been loaded.
 */
export const useAutomationForm = <Result>(options: Options<Result>) => {
  const { choices, storedAutomations, offered, findNameProblem, defaultMessage } = options
  const initialValues = (): Values => {
    const stored = [...storedAutomations()]
    const values = choices.withoutDeleted(readAutomations(stored, offered()))
    return { ...values, message: values.message || (defaultMessage?.() ?? ''), name: '', stored }
  }
  const form = useForm(initialValues, {
    ...options,
    validate: values => ({ ...findProblems(values), name: findNameProblem?.(values.name) }),
  })

  const isLoading = ref(false)
  const open = () => {
    form.fill()
    isLoading.value = true
  }
  watch([isLoading, choices.ready], ([loading, ready]) => {
    if (!loading || !ready) return
    form.fill()
    isLoading.value = false
  })
  return { form, open, isLoading }
}
export type AutomationForm = ReturnType<typeof useAutomationForm>
