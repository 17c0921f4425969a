import { computed, ref } from 'vue'
import type { FirstStep } from '@/both/contract/dashboard'
import { callQuietly } from '@/core/connection'
import type { RouteName } from '@/core/routing'
import { business, isRole, permissions } from '@/core/whoAmI'
import { t } from '@/i18n'
import type { IconName } from '@/kit/icons'

/** One of the first steps of a new business, such as adding a client. */
interface Step {
  name: FirstStep
  text: string
  icon: IconName
  route: RouteName
}

export const firstSteps = computed((): Step[] => [
  ...(permissions.value.addNewClientsCol ? [clientStep()] : []),
  ...planningSteps(),
  ...(permissions.value.accessSessions ? [sessionStep()] : []),
  ...(isRole('professional') ? ownerSteps() : []),
])

/** The steps for workouts and nutrition plans, depending on the type of business. */
const planningSteps = (): Step[] => {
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

const sessionStep = (): Step => ({
  name: 'session',
  text: t('dashboard.firststeps.SESSION'),
  icon: 'misc-calendar-1',
  route: 'agenda',
})

const ownerSteps = (): Step[] => [
  { name: 'plan', text: t('dashboard.firststeps.PLANS'), icon: 'misc-wallet', route: 'paymentsPlans' },
  { name: 'team', text: t('dashboard.firststeps.TEAM'), icon: 'misc-meeting', route: 'team' },
]

const done = ref<readonly FirstStep[]>()

/** Loads which steps are done. Must be called each time the home page opens. */
export const loadFirstSteps = () =>
  callQuietly('getFirstStepsDone').then(
    steps => void (done.value = steps),
    error => console.error('The finished first steps could not be loaded:', error),
  )

export const isDone = (name: FirstStep) => !!done.value?.includes(name)

/** Steps that are not required, because many businesses have no team, or take payments outside the platform. */
const OPTIONAL: readonly FirstStep[] = ['plan', 'team']

/** Whether a required step is not done yet. If so, the steps are at the top of the home page. */
export const isBeginning = computed(
  () => !!done.value && firstSteps.value.some(({ name }) => !OPTIONAL.includes(name) && !isDone(name)),
)
