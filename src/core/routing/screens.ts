import { academyScreens } from '@/areas/academy/routes'
import { accountScreens } from '@/areas/accounts/routes'
import { calendarScreens } from '@/areas/calendar/routes'
import { agendaScreens } from '@/areas/agenda/routes'
import { bookingScreens } from '@/areas/booking/routes'
import { chatScreens } from '@/areas/chat/routes'
import { clientScreens } from '@/areas/clients/routes'
import { clubScreens } from '@/areas/club/routes'
import { dashboardScreens } from '@/areas/dashboard/routes'
import { designSystemScreens } from '@/areas/design-system/routes'
import { documentScreens } from '@/areas/documents/routes'
import { eatingScreens } from '@/areas/eating/routes'
import { exerciseScreens } from '@/areas/exercises/routes'
import { groupScreens } from '@/areas/groups/routes'
import { foodScreens } from '@/areas/foods/routes'
import { homeScreens } from '@/areas/home/routes'
import { formScreens } from '@/areas/forms/routes'
import { approvalScreens } from '@/areas/approval/routes'
import { landingScreens } from '@/areas/landing/routes'
import { nutritionScreens } from '@/areas/nutrition/routes'
import { paymentScreens } from '@/areas/payments/routes'
import { playerScreens } from '@/areas/player/routes'
import { productScreens } from '@/areas/products/routes'
import { programScreens } from '@/areas/programs/routes'
import { progressScreens } from '@/areas/progress/routes'
import { recipeScreens } from '@/areas/recipes/routes'
import { referralScreens } from '@/areas/referrals/routes'
import { sessionTypeScreens } from '@/areas/session-types/routes'
import { settingsScreens } from '@/areas/settings/routes'
import { signUpScreens } from '@/areas/sign-up/routes'
import { shopScreens } from '@/areas/shop/routes'
import { subscriptionScreens } from '@/areas/subscriptions/routes'
import { teamScreens } from '@/areas/team/routes'
import { videoScreens } from '@/areas/videos/routes'
import { voucherScreens } from '@/areas/vouchers/routes'
import { workoutScreens } from '@/areas/workouts/routes'
import { ROUTES, type RouteName } from './paths'
import {
  renderLayoutH,
  renderLayoutLibrary,
  renderLayoutPayments,
  renderLayoutProgram,
  renderPage,
  renderPageClub,
  type Rendering,
  type Screens,
} from './render'

/** The screens that exist, each area with its own list. */
const built: Screens = {
  ...academyScreens,
  ...clubScreens,
  ...referralScreens,
  ...accountScreens,
  ...calendarScreens,
  ...agendaScreens,
  ...bookingScreens,
  ...chatScreens,
  ...clientScreens,
  ...dashboardScreens,
  ...designSystemScreens,
  ...documentScreens,
  ...eatingScreens,
  ...exerciseScreens,
  ...foodScreens,
  ...formScreens,
  ...groupScreens,
  ...approvalScreens,
  ...homeScreens,
  ...landingScreens,
  ...nutritionScreens,
  ...paymentScreens,
  ...playerScreens,
  ...productScreens,
  ...programScreens,
  ...progressScreens,
  ...recipeScreens,
  ...sessionTypeScreens,
  ...settingsScreens,
  ...signUpScreens,
  ...shopScreens,
  ...subscriptionScreens,
  ...teamScreens,
  ...videoScreens,
  ...voucherScreens,
  ...workoutScreens,
}

const notBuilt = () => import('@/frame/notBuilt.vue')

const LIBRARY_LISTS =
  /^library(Exercises|Workouts|VideoSessions|Nutrition|Food|Recipes|groupNutritionPlan|Programs|NutriPrograms|Documents|InitialForm|Validate)$/
const CLIENT_FILE = /^client(Information|Planification|Nutrition|Evolution|Documents)$/

/** A route whose screen does not exist opens in its own layout and says so. */
const placeholder = (name: RouteName): Rendering => {
  if (LIBRARY_LISTS.test(name)) return renderLayoutLibrary(notBuilt)
  if (/^payments/.test(name)) return renderLayoutPayments(notBuilt)
  if (CLIENT_FILE.test(name)) return renderLayoutProgram(notBuilt)
  if (name.startsWith('traloClub')) return renderPageClub(notBuilt)
  if (ROUTES[name][1] === 'anyone') return renderPage(notBuilt)
  return renderLayoutH(notBuilt)
}

export const screenOf = (name: RouteName) => built[name] ?? placeholder(name)
export const routeNames = Object.keys(ROUTES) as RouteName[]
