import { isActiveRouteBoolean, pathFor, router, type RouteName } from '@/core/routing'
import { tenant } from '@/core/branding/tenant'
import {
  business,
  client,
  formerCollaborators,
  isRole,
  libraryNeedsApproval,
  teamCollaborators,
} from '@/core/whoAmI'
import { t } from '@/i18n'
import type { IconName } from '@/kit/icons'
import { hasUnreadChat } from './ownUser'

/** One line of a menu: where it leads, and on which routes it counts as the current one. */
export interface Entry {
  label: () => string
  /** What its page is called, where its label says less than that. */
  title?: () => string
  route: RouteName
  /** Where it is the current one as well. */
  also?: readonly RouteName[]
  icon?: IconName
  shown?: () => boolean
  /** Stands indented below the entry before it. */
  isSubEntry?: boolean
  isNew?: boolean
  /** Something there waits to be seen. */
  hasNews?: () => boolean
  /** A pane of the route's screen, which the address names after its "#". */
  pane?: string
}

/** A screen that is opened without naming a pane shows its first one. */
const isOpenPane = (pane: string) => (router.currentRoute.value.hash || `#${FIRST_PANE}`) === `#${pane}`
export const isCurrent = ({ route, also = [], pane }: Entry) =>
  isActiveRouteBoolean(route, ...also) && (!pane || isOpenPane(pane))
export const shownOf = (entries: readonly Entry[]) => entries.filter(({ shown }) => shown?.() ?? true)
export const pathOfEntry = ({ route, pane }: Entry) => pathFor(route) + (pane ? `#${pane}` : '')

const ownsBusiness = () => isRole('professional')
/** What they have handed in may still wait, whatever was settled since. */
const hasHadTeam = () => !!(teamCollaborators.value?.length || formerCollaborators.value?.length)
const takesCards = () => ownsBusiness() && !!business.value?.paymentsData?.stripe_user_id

const IN_LIBRARY: readonly RouteName[] = [
  'libraryWorkouts',
  'libraryWorkoutsView',
  'libraryVideoSessions',
  'libraryNutrition',
  'libraryFood',
  'libraryRecipes',
  'libraryPrograms',
  'libraryProgramsView',
  'libraryProgramsNutritionView',
  'libraryDocuments',
  'libraryDocumentsView',
  'libraryEx',
  'libraryInitialForm',
]
const IN_PAYMENTS: readonly RouteName[] = [
  'traloPay',
  'traloPaySummary',
  'paymentsSales',
  'paymentsPlans',
  'paymentsAddons',
  'paymentsCoupons',
  'paymentsInvoices',
  'paymentsPayouts',
  'externalPays',
  'paymentsHelp',
]

const clients: Entry = {
  label: () => t('dashboard.topnavbar.CLIENTS'),
  route: 'clients',
  also: ['clientTags', 'groups'],
  icon: 'misc-group',
}
const library: Entry = {
  label: () => t('dashboard.topnavbar.LIBRARY'),
  route: 'libraryExercises',
  also: IN_LIBRARY,
  icon: 'misc-book',
}
const agenda: Entry = {
  label: () => t('dashboard.topnavbar.AGENDA'),
  route: 'agenda',
  also: [
    'scheduleProfessional',
    'activityHistory',
    'createEvent',
    'sessionsView',
    'sessionTypes',
    'appointments',
    'createAppointment',
    'liveSessions',
  ],
  icon: 'misc-calendar-1',
}

export const professionalMenu: readonly Entry[] = [
  clients,
  { label: () => t('dashboard.topnavbar.TEAM'), route: 'team' },
  library,
  agenda,
  {
    label: () => t('dashboard.topnavbar.PLANS'),
    route: 'paymentsHome',
    also: IN_PAYMENTS,
  },
]

export const collaboratorMenu: readonly Entry[] = [{ ...clients, also: [] }, library, agenda]

const showsSessions = () => tenant.value?.appFooterType === 'sessions'
/** A client's menu: the tab bar of phones, and at a desk the top bar. */
export const clientMenu: readonly Entry[] = [
  {
    label: () => t('clients.clientside.information.CHAT'),
    route: 'chat',
    icon: 'misc-chat-outline-1',
    hasNews: () => hasUnreadChat.value,
  },
  {
    label: () => t('clients.clientside.moreinfo.VIDEOSESSIONS_plural'),
    route: 'videoSessionsForClient',
    also: ['videoSessionsForClientView'],
    icon: 'misc-videocamera-outline-2',
    shown: showsSessions,
  },
  {
    label: () => t('generalwords.NUTRY'),
    route: 'nutrition',
    also: ['nutritionPlan', 'nutritionCalendar'],
    icon: 'fitness-nutrition-line',
    shown: () => !showsSessions(),
  },
  {
    label: () => t('generalwords.CALENDARY'),
    route: 'dashboardClient',
    also: ['dashboardClientPast', 'scheduleClient'],
    icon: 'misc-calendar-1',
    hasNews: () => !!client.value?.notifications?.task,
  },
  {
    label: () => t('profileprof.edit.METRICS'),
    route: 'metrics',
    icon: 'misc-metrics-rounded',
  },
  {
    label: () => t('profileprof.edit.MORE'),
    route: 'clientMore',
    also: [
      'editProfile',
      'manageSubscriptionByClient',
      'viewHistorySessionVouchers',
      'bookSessions',
      'appointmentViewClient',
      'liveSessionViewClient',
      'politicaDeCancelaciónCiente',
      'viewDocuments',
      'clientGroups',
      'clientGroupView',
      'upgradeShop',
      'viewPlans',
      'viewAddons',
      'viewPurchasedAddons',
    ],
    icon: 'actions-actions',
    hasNews: () => !!client.value?.notifications?.groupUnreadMessages?.length,
  },
]

/** The tab bar of the professional side on phones; the chat stands last, with its mark. */
export const professionalTabs: readonly Entry[] = [
  clients,
  agenda,
  {
    ...library,
    also: [...IN_LIBRARY, 'librarygroupNutritionPlan', 'libraryNutriPrograms', 'libraryValidate'],
  },
  {
    label: () => t('generalwords.PAYS'),
    route: 'paymentsHome',
    also: IN_PAYMENTS,
    icon: 'misc-wallet',
    shown: ownsBusiness,
  },
]

/** The library's side bar, and its menu on phones. */
export const librarySections: readonly Entry[] = [
  {
    label: () => t('modals.editclientprofile.TRAINNING'),
    route: 'libraryExercises',
    also: ['libraryWorkouts', 'libraryWorkoutsView'],
    icon: 'fitness-dumbell',
  },
  {
    label: () => t('dashboard.professionalplan.VIDEOS'),
    route: 'libraryVideoSessions',
    icon: 'misc-videocamera-outline-2',
  },
  {
    label: () => t('generalwords.NUTRY'),
    route: 'libraryNutrition',
    also: ['libraryFood', 'libraryRecipes', 'librarygroupNutritionPlan'],
    icon: 'fitness-nutrition-line',
  },
  {
    label: () => t('generalwords.PROGRAMS'),
    route: 'libraryPrograms',
    also: ['libraryProgramsView', 'libraryNutriPrograms', 'libraryProgramsNutritionView'],
    icon: 'misc-calendar-2',
  },
  {
    label: () => t('generalwords.DOCUMENTS'),
    route: 'libraryDocuments',
    also: ['libraryDocumentsView', 'libraryEx'],
    icon: 'actions-download',
  },
  {
    label: () => t('generalwords.FORMS'),
    route: 'libraryInitialForm',
    icon: 'misc-form',
  },
  {
    label: () => t('generalwords.CONTENTOVALIDATE'),
    route: 'libraryValidate',
    icon: 'misc-like',
    shown: () => libraryNeedsApproval.value || (ownsBusiness() && hasHadTeam()),
  },
]

export const clientFileSections: readonly Entry[] = [
  {
    label: () => t('generalwords.INFORMATION'),
    route: 'clientInformation',
    icon: 'misc-user',
  },
  {
    label: () => t('generalwords.CALENDARY'),
    route: 'clientPlanification',
    icon: 'misc-calendar-1',
  },
  {
    label: () => t('generalwords.NUTRY'),
    route: 'clientNutrition',
    also: ['clientNutritionNew', 'clientNutritionProgram'],
    icon: 'fitness-nutrition-line',
  },
  {
    label: () => t('generalwords.EVOLUTION'),
    route: 'clientEvolution',
    icon: 'misc-metrics-rounded',
  },
  {
    label: () => t('generalwords.DOCUMENTS'),
    route: 'clientDocuments',
    also: ['clientDocumentsGiveAccess'],
    icon: 'misc-document',
  },
]

const FIRST_PANE = 'myProfile'
const pane = (id: string, label: () => string, shown?: () => boolean): Entry => ({
  label,
  route: 'editProfileProfessional',
  pane: id,
  shown,
})
export const personalMenu: readonly Entry[] = [
  pane(FIRST_PANE, () => t('generalwords.MYPROFILE')),
  pane('myAccount', () => t('generalwords.MYACCOUNT')),
  pane('myPlatforms', () => t('generalwords.MYPLATFORMS'), ownsBusiness),
  pane('settings', () => t('generalwords.SETTINGS'), ownsBusiness),
]

export const agendaMenu: readonly Entry[] = [
  { label: () => t('generalwords.CALENDARY'), route: 'agenda' },
  {
    label: () => t('generalwords.SESSIONS'),
    route: 'sessionsView',
    isNew: true,
  },
  {
    label: () => t('appointments.APPOINTMENTS'),
    route: 'appointments',
    also: ['createAppointment'],
  },
  {
    label: () => t('sessionTypes.SESSIONTYPES'),
    route: 'sessionTypes',
    shown: ownsBusiness,
  },
  {
    label: () => t('generalwords.ACTIVITY'),
    route: 'activityHistory',
  },
]

const cardEntry = (route: RouteName, label: () => string): Entry => ({
  label,
  route,
  isSubEntry: true,
  shown: takesCards,
})
export const paymentsMenu: readonly Entry[] = [
  { label: () => t('payments.general.NAVGENERAL'), route: 'paymentsHome' },
  { label: () => t('payments.general.NAVPAYTRALO'), route: 'traloPay', also: ['traloPaySummary'] },
  cardEntry('paymentsSales', () => t('payments.general.NAVSALES')),
  cardEntry('paymentsPlans', () => t('payments.general.NAVPLANS')),
  cardEntry('paymentsAddons', () => t('payments.general.NAVPRODUCTS')),
  cardEntry('paymentsCoupons', () => t('payments.general.NAVCOUPONS')),
  cardEntry('paymentsInvoices', () => t('payments.general.NAVINVOICES')),
  cardEntry('paymentsPayouts', () => t('payments.general.NAVTRANSFERS')),
  { label: () => t('payments.general.NAVEXTERNALPAYMENTS'), route: 'externalPays' },
  { label: () => t('payments.general.NAVHELP'), route: 'paymentsHelp' },
]

const tab = (route: RouteName, label: () => string, also?: readonly RouteName[]): Entry => ({
  label,
  route,
  also,
})
export const trainingTabs: readonly Entry[] = [
  tab('libraryExercises', () => t('library.navbar.EXERCISES')),
  tab('libraryWorkouts', () => t('library.navbar.WORKOUTS'), ['libraryWorkoutsView']),
]
export const nutritionTabs: readonly Entry[] = [
  tab('libraryNutrition', () => t('library.navbar.NUTRITIONPLANS')),
  tab('libraryRecipes', () => t('library.navbar.RECIPES')),
  tab('libraryFood', () => t('library.navbar.FOOD')),
  tab('librarygroupNutritionPlan', () => t('library.navbar.GROUPPLANS')),
]
export const programTabs: readonly Entry[] = [
  {
    label: () => t('library.navbar.TRAININGPROGRAMS'),
    title: () => t('library.navbar.ALLTRAININGPROGRAMS'),
    route: 'libraryPrograms',
    also: ['libraryProgramsView', 'libraryProgramsNutritionView'],
  },
  {
    label: () => t('library.navbar.NUTRITIONPROGRAMS'),
    title: () => t('library.navbar.ALLNUTRITIONPROGRAMS'),
    route: 'libraryNutriPrograms',
  },
]
