import { computed } from 'vue'
import type { AnyDocument } from '@/both/documents'
import { Forms, GroupsPlanNutri, NutritionPlans, Programs } from '@/collections'
import { isDialogOpen, type DialogId } from '@/kit/dialogs'
import type { Option } from '@/kit/inputs/options'
import { subscribe } from '@/core/connection'
import { t } from '@/i18n'
import { tagOptions, teamOptions } from '@/core/choices'
import { nutritionOf } from './names'
import type { AutomationValues } from './values'

const asOption = ({ _id, name }: AnyDocument): Option<string> => ({ value: _id, label: name })
const newestFirst = { sort: { createdAt: -1 } } as const

/**
 * Returns the options for the fields of all automations: tags, team members, forms, programs and nutrition plans. Loads
 * them while the dialog is open. `groupSeparator` stands between the word "group" and the name of a group of nutrition
 * plans.
 */
export const useChoices = (dialog: DialogId, groupSeparator: string) => {
  const ifOpen = () => (isDialogOpen(dialog) ? ([] as []) : undefined)
  const subscriptions = [
    subscribe('allTagsByUser', ifOpen),
    subscribe('allForms', ifOpen),
    subscribe('allPrograms', ifOpen),
    subscribe('allNutritionPlans', ifOpen),
    subscribe('allGroupsPlanNutri', ifOpen),
  ]
  const ready = computed(() => subscriptions.every(subscription => subscription.ready))
  const tags = computed(() => tagOptions())
  const team = computed(teamOptions)
  const noAutoForms = computed(() => Forms.find({ automatic: { $ne: true } }).map(asOption))
  const automaticForms = computed(() => Forms.find({ automatic: true }).map(({ name }) => name))
  const programsWorkout = computed(() => Programs.find().map(asOption))
  const planNutrition = computed(() => [
    ...NutritionPlans.find({}, newestFirst).map(asOption),
    ...GroupsPlanNutri.find()
      .map(asOption)
      .map(group => ({
        ...group,
        label: `${t('modals.editautomationsaddons.GROUP')}${groupSeparator}${group.label}`,
      })),
  ])

  const existingOnly = (chosen: string[], options: { value: string }[]) =>
    chosen.filter(value => options.some(option => option.value === value))

  /** Removes chosen tags, programs and other items that were deleted after the automations were saved. */
  const withoutDeleted = (values: AutomationValues): AutomationValues => ({
    ...values,
    tags: existingOnly(values.tags, tags.value),
    collaborators: existingOnly(values.collaborators, team.value),
    forms: existingOnly(values.forms, noAutoForms.value),
    program: existingOnly([values.program], programsWorkout.value)[0] ?? '',
    nutrition: values.nutrition.flatMap(reference => nutritionOf(reference)?._id ?? []),
  })

  return { ready, tags, team, noAutoForms, automaticForms, programsWorkout, planNutrition, withoutDeleted }
}
export type Choices = ReturnType<typeof useChoices>
