import { accountScreens } from '@/areas/accounts/routes'
import { clientScreens } from '@/areas/clients/routes'
import { designSystemScreens } from '@/areas/design-system/routes'
import { paymentScreens } from '@/areas/payments/routes'
import { sessionTypeScreens } from '@/areas/session-types/routes'
import { PATHS, type RouteName } from './paths'
import {
  renderLayoutH,
  renderLayoutLibrary,
  renderLayoutProgram,
  renderPage,
  renderPageClub,
  type Rendering,
} from './render'

type Screens = Partial<Record<RouteName, Rendering>>

const home = renderLayoutH(() => import('@/frame/home.vue'))
/** The screens that exist, each area with its own list. */
const built: Screens = {
  dashboardProfessional: home,
  dashboardClient: home,
  ...accountScreens,
  ...clientScreens,
  ...designSystemScreens,
  ...paymentScreens,
  ...sessionTypeScreens,
}

const notBuilt = () => import('@/frame/notBuilt.vue')

const LIBRARY_LISTS =
  /^library(Exercises|Workouts|VideoSessions|Nutrition|Food|Recipes|groupNutritionPlan|Programs|NutriPrograms|Documents|InitialForm|Validate)$/
const CLIENT_FILE = /^client(Information|Planification|Nutrition|Evolution|Documents)$/
const PUBLIC_PAGES =
  /^(login|forgotPwd|resetPassword|register|invitation|completeProfile|checkout|error|terms|privacy|cookies|downloadApp|designSystem|referralDashboard|openReceipt)/

/** A route whose screen does not exist opens in its own layout and says so. */
const placeholder = (name: RouteName): Rendering => {
  if (LIBRARY_LISTS.test(name)) return renderLayoutLibrary(notBuilt)
  if (CLIENT_FILE.test(name)) return renderLayoutProgram(notBuilt)
  if (name.startsWith('traloClub')) return renderPageClub(notBuilt)
  if (PUBLIC_PAGES.test(name)) return renderPage(notBuilt)
  return renderLayoutH(notBuilt)
}

export const screenOf = (name: RouteName) => built[name] ?? placeholder(name)
export const routeNames = Object.keys(PATHS) as RouteName[]
