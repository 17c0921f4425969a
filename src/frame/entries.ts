/**
 * The entries of all menus, for professionals, collaborators and clients, on wide screens and on phones. To add a page
 * to a menu, add its route here.
 */
import { isActiveRouteBoolean, pathFor, router, type RouteName } from '@/core/routing'
import { ItemsToValidate } from '@/collections'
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

/** A link in a menu. */
export interface MenuEntry {
  label: () => string
  /** The heading of the page, if it is longer than the label. */
  title?: () => string
  route: RouteName
  /** Other routes on which the entry is marked as the current one. */
  also?: readonly RouteName[]
  icon?: IconName
  shown?: () => boolean
  /** Whether the entry is indented below the previous one. */
  isSubEntry?: boolean
  isNew?: boolean
  /** Whether the entry is marked because something is unread. */
  hasNews?: () => boolean
  /** The part of the screen that opens, such as `myAccount`. It is in the address, after the "#". */
  pane?: string
}

/** If the address names no pane, the first pane is open. */
const isOpenPane = (pane: string) => (router.currentRoute.value.hash || `#${FIRST_PANE}`) === `#${pane}`
export const isCurrent = ({ route, also = [], pane }: MenuEntry) =>
  isActiveRouteBoolean(route, ...also) && (!pane || isOpenPane(pane))
/** Returns the entries that the user may see. */
export const visibleEntries = (entries: readonly MenuEntry[]) =>
  entries.filter(({ shown }) => shown?.() ?? true)
export const pathOfEntry = ({ route, pane }: MenuEntry) => pathFor(route) + (pane ? `#${pane}` : '')

const ownsBusiness = () => isRole('professional')
/** Whether the business has or had collaborators. Items of former collaborators may still be waiting for approval. */
const hasHadTeam = () => !!(teamCollaborators.value?.length || formerCollaborators.value?.length)
/** Whether items of this collaborator still wait after the owner has switched off the approval. */
const hasWaitingItems = () => ItemsToValidate.find().length > 0
/** Whether the user owns a business that accepts card payments. */
const acceptsCards = () => ownsBusiness() && !!business.value?.paymentsData?.stripe_user_id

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

const clients: MenuEntry = {
  label: () => t('dashboard.topnavbar.CLIENTS'),
  route: 'clients',
  also: ['clientTags', 'groups'],
  icon: 'misc-group',
}
const library: MenuEntry = {
  label: () => t('dashboard.topnavbar.LIBRARY'),
  route: 'libraryExercises',
  also: IN_LIBRARY,
  icon: 'misc-book',
}
const agenda: MenuEntry = {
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

export const professionalMenu: readonly MenuEntry[] = [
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

export const collaboratorMenu: readonly MenuEntry[] = [{ ...clients, also: [] }, library, agenda]

/** The trainer chooses whether clients see video sessions or nutrition in their menu. */
const showsSessions = () => tenant.value?.appFooterType === 'sessions'
/** The menu for clients: the tab bar on phones, the top bar on wide screens. */
export const clientMenu: readonly MenuEntry[] = [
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
    // The client already sees the new tasks on these pages.
    hasNews: () =>
      !!client.value?.notifications?.task && !isActiveRouteBoolean('dashboardClient', 'scheduleClient'),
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

/** The tab bar for professionals and collaborators on phones. The chat is added as the last tab. */
export const professionalTabs: readonly MenuEntry[] = [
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

/** The side bar of the library, which is a menu on phones. */
export const librarySections: readonly MenuEntry[] = [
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
    shown: () => libraryNeedsApproval.value || (ownsBusiness() ? hasHadTeam() : hasWaitingItems()),
  },
]

/** The pages of a client's file. */
export const clientFileSections: readonly MenuEntry[] = [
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
const pane = (id: string, label: () => string, shown?: () => boolean): MenuEntry => ({
  label,
  route: 'editProfileProfessional',
  pane: id,
  shown,
})
/** The parts of a professional's settings. */
export const personalMenu: readonly MenuEntry[] = [
  pane(FIRST_PANE, () => t('generalwords.MYPROFILE')),
  pane('myAccount', () => t('generalwords.MYACCOUNT')),
  pane('myPlatforms', () => t('generalwords.MYPLATFORMS'), ownsBusiness),
  pane('settings', () => t('generalwords.SETTINGS'), ownsBusiness),
]

export const agendaMenu: readonly MenuEntry[] = [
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

/** An entry that only businesses with card payments see. */
const cardEntry = (route: RouteName, label: () => string): MenuEntry => ({
  label,
  route,
  isSubEntry: true,
  shown: acceptsCards,
})
export const paymentsMenu: readonly MenuEntry[] = [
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

const tab = (route: RouteName, label: () => string, also?: readonly RouteName[]): MenuEntry => ({
  label,
  route,
  also,
})
export const trainingTabs: readonly MenuEntry[] = [
  tab('libraryExercises', () => t('library.navbar.EXERCISES')),
  tab('libraryWorkouts', () => t('library.navbar.WORKOUTS'), ['libraryWorkoutsView']),
]
export const nutritionTabs: readonly MenuEntry[] = [
  tab('libraryNutrition', () => t('library.navbar.NUTRITIONPLANS')),
  tab('libraryRecipes', () => t('library.navbar.RECIPES')),
  tab('libraryFood', () => t('library.navbar.FOOD')),
  tab('librarygroupNutritionPlan', () => t('library.navbar.GROUPPLANS')),
]
export const programTabs: readonly MenuEntry[] = [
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
