import { groupIdOf } from '@/both/nutrition'
import { fullName } from '@/both/people'
import { GroupsPlanNutri, NutritionPlans, Professionals, Programs } from '@/collections'
import { professional, teamCollaborators } from '@/core/whoAmI'
import { t, type TextKey } from '@/i18n'

export const PROGRAM_STARTS: Record<string, TextKey> = {
  buyDayP: 'modals.editautomationsaddons.SAMEDAY',
  nextDayP: 'modals.editautomationsaddons.NEXTDAY',
  nextMondayP: 'modals.editautomationsaddons.NEXTMONDAY',
}
export const PLAN_STARTS: Record<string, TextKey> = {
  buyDaySP: 'modals.editautomationsaddons.SAMEDAY',
  nextDaySP: 'modals.editautomationsaddons.NEXTDAY',
  nextMondaySP: 'modals.editautomationsaddons.NEXTMONDAY',
  dayMonth: 'modals.editautomations.DAYMONTH',
}

export const startOptions = (starts: Readonly<Record<string, TextKey>>) =>
  Object.entries(starts).map(([value, key]) => ({ value, label: t(key) }))

const textIn = (texts: Readonly<Record<string, TextKey>>) => (stored: string) =>
  Object.hasOwn(texts, stored) ? t(texts[stored]!) : ''
export const startWorkout = textIn(PROGRAM_STARTS)
export const startAuto = textIn(PLAN_STARTS)

export const getNameProgram = (id: string): string => Programs.findOne(id)?.name ?? ''

export const collaboratorName = (id: string) => {
  const member = Professionals.findOne(id) ?? teamCollaborators.value?.find(({ _id }) => _id === id)
  return member ? fullName(member) : ''
}

/** Returns the nutrition plan, or the group of nutrition plans, that an automation refers to. */
export const nutritionOf = (reference: string) =>
  NutritionPlans.findOne(reference) ?? GroupsPlanNutri.findOne(groupIdOf(reference, professional.value?._id))
export const getNameNutri = (reference: string): string => nutritionOf(reference)?.name ?? ''
