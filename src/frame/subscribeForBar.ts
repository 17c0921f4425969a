import { computed } from 'vue'
import { router, type RouteName } from '@/core/routing'
import { subscribe } from '@/core/connection'
import { isRole, user } from '@/core/whoAmI'

/** Routes whose screens subscribe to the clients they need themselves, or need none. */
const WITHOUT_CLIENT_LIST: ReadonlySet<unknown> = new Set<RouteName>([
  'libraryExercises',
  'libraryWorkouts',
  'libraryNutrition',
  'librarygroupNutritionPlan',
  'libraryFood',
  'libraryInitialForm',
  'libraryDocuments',
  'libraryDocumentsView',
  'libraryPrograms',
  'libraryProgramsView',
  'clientTags',
  'libraryVideoSessions',
  'libraryValidate',
  'agenda',
  'createEvent',
  'groups',
  'professionalGroupView',
  'sessionsView',
  'activityHistory',
  'appointments',
  'paymentsPlans',
  'sessionTypes',
  'createAppointment',
])

type ClientsNeeded = 'one' | 'dashboard' | 'all' | 'none'

export const clientsNeeded = (routeName: unknown, clientId: unknown): ClientsNeeded => {
  if (routeName === 'clients') return 'none'
  if (clientId) return 'one'
  if (routeName === 'dashboardProfessional') return 'dashboard'
  return WITHOUT_CLIENT_LIST.has(routeName) ? 'none' : 'all'
}

/** Brings the own document and, as far as the route's screens rely on them, the clients into the cache. */
export const subscribeForBar = () => {
  const route = router.currentRoute
  const worksWithClients = computed(() => isRole('professional,collaborator'))
  const clientId = computed(() => route.value.params.clientId as string | undefined)
  const needed = computed(() =>
    worksWithClients.value ? clientsNeeded(route.value.name, clientId.value) : 'none',
  )
  const ownNutrition = computed(() => isRole('client') && route.value.name === 'scheduleClient')
  const when = <T>(condition: boolean, args: T) => (condition ? args : undefined)

  subscribe('professionalProfile', () => when(worksWithClients.value, []))
  subscribe('clientProfileByID', () => when(needed.value === 'one', [clientId.value]))
  subscribe('allClientsToDashboardPT', () => when(needed.value === 'dashboard', []))
  subscribe('allClientsStatic', () => when(needed.value === 'all', []))
  subscribe('clientProfileByUserIdNutri', () => when(ownNutrition.value, [user.value?._id]))
  subscribe('clientProfileByUserIdBasic', () =>
    when(isRole('client') && !ownNutrition.value, [user.value?._id]),
  )
}
