import { computed, ref } from 'vue'
import type { FirstStep } from '@/both/contract/dashboard'
import { callQuietly } from '@/core/connection'
import type { RouteName } from '@/core/routing'
import { business, isRole, permissions } from '@/core/whoAmI'
import { t } from '@/i18n'
import type { IconName } from '@/kit/icons'

/** Where a new business begins. */
interface Step {
  name: FirstStep
  text: string
  icon: IconName
  route: RouteName
}

export const firstSteps = computed((): Step[] => [
  ...(permissions.value.addNewClientsCol ? [clientStep()] : []),
  ...preparingSteps(),
  { name: 'session', text: t('dashboard.firststeps.SESSION'), icon: 'misc-calendar-1', route: 'agenda' },
  ...(isRole('professional') ? ownerSteps() : []),
])

/** What the business gives its clients, as its owner has told. */
const preparingSteps = (): Step[] => {
  const type = business.value?.personalData?.businessType
  const workout = {
    name: 'workout',
    text: t('dashboard.firststeps.WORKOUT'),
    icon: 'fitness-dumbell',
  } as const
  const plan = {
    name: 'nutrition',
    text: t('dashboard.firststeps.NUTRITION'),
    icon: 'fitness-nutrition-line',
  } as const
  return [
    ...(type === 'nutrition' ? [] : [{ ...workout, route: 'libraryWorkouts' as const }]),
    ...(type === 'nutrition' || type === 'both' ? [{ ...plan, route: 'libraryNutrition' as const }] : []),
  ]
}

const clientStep = (): Step => ({
  name: 'client',
  text: t('dashboard.firststeps.CLIENT'),
  icon: 'misc-users',
  route: 'clients',
})

const ownerSteps = (): Step[] => [
  { name: 'plan', text: t('dashboard.firststeps.PLANS'), icon: 'misc-wallet', route: 'paymentsPlans' },
  { name: 'team', text: t('dashboard.firststeps.TEAM'), icon: 'misc-meeting', route: 'team' },
]

const done = ref<readonly FirstStep[]>()

/** To be asked whenever the home opens. Without an answer nobody is taken for a beginner. */
export const askFirstSteps = () =>
  callQuietly('getFirstStepsDone').then(
    steps => void (done.value = steps),
    error => console.error('The first steps stay as they were:', error),
  )

export const isDone = (name: FirstStep) => !!done.value?.includes(name)

/** Many work alone, or are paid by hand, and are no beginners for that. */
const OPTIONAL: readonly FirstStep[] = ['plan', 'team']

/** As long as a step is missing that everybody takes, the steps are the first thing that the home shows. */
export const isBeginning = computed(
  () => !!done.value && firstSteps.value.some(({ name }) => !OPTIONAL.includes(name) && !isDone(name)),
)
