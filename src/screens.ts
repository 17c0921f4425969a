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
import type { Rendering, RouteName } from '@/core/routing'
import { renderPage } from '@/frame/render'

/** The screens of all routes. Each area lists its own screens in its `routes.ts`. */
export const screens: Record<RouteName, Rendering> = {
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

export const notFound = renderPage(() => import('@/frame/notFound.vue'))
