import { ref, watch } from 'vue'
import type { Automation } from '@/both/contract/automations'
import { useForm, type FormSteps } from '@/kit/forms'
import type { Choices } from './choices'
import { findProblems, readAutomations, type AutomationValues, type OptionType } from './values'

interface Values extends AutomationValues {
  /** Of a new tag. */
  name: string
  /** The list as it was read. */
  stored: Automation[]
}

type Setting<Result> = FormSteps<Values, Result> & {
  choices: Choices
  list: () => readonly Automation[]
  offered: () => readonly OptionType[]
  findNameProblem?: (name: string) => string | false
  /** What stands in the first message until something else is typed. */
  message?: () => string
}

/** The form of both dialogs: it is filled once per opening, as soon as everything that it offers is there. */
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
