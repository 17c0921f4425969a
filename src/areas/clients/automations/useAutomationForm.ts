import { ref, watch } from 'vue'
import type { Automation } from '@/both/contract/automations'
import { useForm, type FormSteps } from '@/kit/forms'
import type { Choices } from './choices'
import { findProblems, readAutomations, type AutomationValues, type OptionType } from './values'

interface Values extends AutomationValues {
  /** The name of a new tag. Empty if the automations belong to a plan, an add-on or an existing tag. */
  name: string
  /** The stored automations from which the form was filled. The server needs them to detect changes by other users. */
  stored: Automation[]
}

type Setting<Result> = FormSteps<Values, Result> & {
  choices: Choices
  list: () => readonly Automation[]
  offered: () => readonly OptionType[]
  findNameProblem?: (name: string) => string | false
  /** Returns the default text of the first message. */
  message?: () => string
}

/**
 * The form of `editAutomationsModal` and `editAutomationsAddonsModal`. Each time the dialog opens, the form is filled
 * as soon as all options have been loaded.
 */
export const useAutomationForm = <Result>(setting: Setting<Result>) => {
  const { choices, list, offered, findNameProblem, message } = setting
  const initialValues = (): Values => {
    const stored = [...list()]
    const values = choices.withoutDeleted(readAutomations(stored, offered()))
    return { ...values, message: values.message || (message?.() ?? ''), name: '', stored }
  }
  const form = useForm(initialValues, {
    ...setting,
    validate: values => ({ ...findProblems(values), name: findNameProblem?.(values.name) }),
  })

  const waitsForFilling = ref(false)
  const open = () => {
    form.fill()
    waitsForFilling.value = true
  }
  watch([waitsForFilling, choices.ready], ([waits, ready]) => {
    if (!waits || !ready) return
    form.fill()
    waitsForFilling.value = false
  })
  return { form, open, waitsForFilling }
}
export type AutomationForm = ReturnType<typeof useAutomationForm>
