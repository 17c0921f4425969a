/**
 * The text, the back button and the menu in the phone's top bar (`TopNavMobile.vue`). Screens and layouts choose them
 * by the name of a section, such as `agenda`.
 */
import { type RouteName, router } from '@/core/routing'
import { t } from '@/i18n'
import {
  agendaMenu,
  clientFileSections,
  isCurrent,
  librarySections,
  nutritionTabs,
  paymentsMenu,
  personalMenu,
  programTabs,
  trainingTabs,
  type MenuEntry,
} from './entries'

interface Section {
  text?: () => string
  back?: RouteName
  menu?: readonly MenuEntry[]
  /** Gives the bar the id `topNavMobile` instead of `topHamburguerMenuMobile`. Changes nothing else. */
  isPlain?: boolean
}

const clientText = () => {
  const open = clientFileSections.find(isCurrent)
  return open ? ` - ${open.label()}` : t('dashboard.topnavbar.CLIENTS')
}

const eventText = () =>
  t(
    router.currentRoute.value.params.type === 'edit'
      ? 'modals.newevent.EDITEVENT'
      : 'modals.newevent.CREATEVENT',
  )

const payments = (text: () => string): Section => ({ text, menu: paymentsMenu })

const libraryScreens = [...trainingTabs, ...nutritionTabs, ...programTabs, ...librarySections]
/** The heading of the library's current screen. */
export const libraryHeading = () => {
  const screen = libraryScreens.find(isCurrent)
  return screen && (screen.title ?? screen.label)()
}

const SECTIONS: Record<string, Section> = {
  '': { back: 'dashboardProfessional', isPlain: true },
  academy: { back: 'traloAcademyHome', isPlain: true },
  team: { text: () => t('dashboard.topnavbar.TEAM'), back: 'dashboardProfessional', isPlain: true },
  personalAreaSettings: { isPlain: true },
  personalArea: {
    text: () => personalMenu.find(isCurrent)?.label() ?? 'Mi perfil',
    back: 'dashboardProfessional',
    menu: personalMenu,
  },
  client: { text: clientText, back: 'clients' },
  besideClients: { back: 'clients', isPlain: true },
  leads: { text: () => t('leads.TITLE'), isPlain: true },
  library: {
    text: () => libraryHeading() ?? t('dashboard.topnavbar.LIBRARY'),
    back: 'dashboardProfessional',
    menu: librarySections,
  },
  agenda: { menu: agendaMenu },
  payments: { ...payments(() => t('payments.general.NAVGENERAL')), back: 'dashboardProfessional' },
  paymentsSummary: payments(() => t('payments.general.NAVPAYTRALO')),
  suscriptionPlans: payments(() => t('payments.general.NAVPLANS')),
  paymentsAddons: payments(() => t('payments.general.NAVPRODUCTS')),
  paymentsCoupons: payments(() => t('payments.general.NAVCOUPONS')),
  paymentsInvoices: payments(() => t('payments.general.NAVINVOICES')),
  paymentsSales: payments(() => t('payments.general.NAVSALES')),
  paymentsPayouts: payments(() => t('payments.general.NAVTRANSFERS')),
  externalPays: payments(() => t('payments.general.NAVEXTERNALPAYMENTS')),
  paymentsHelp: payments(() => t('payments.general.NAVHELP')),
  createEvent: { text: eventText, back: 'agenda' },
  createAppointment: { back: 'appointments' },
}

export const sectionOf = (paramMenu = 'unnamed'): Section => SECTIONS[paramMenu] ?? {}

const SECTION_NAMES: [regex: RegExp, paramMenu: string][] = [
  [/^client(Information|Planification|Nutrition|Evolution|Documents)/, 'client'],
  [/^library/, 'library'],
  [/^createEvent$/, 'createEvent'],
  [/^createAppointment$/, 'createAppointment'],
  [/^(agenda|sessionsView|sessionTypes|activityHistory|appointments|liveSessions)$/, 'agenda'],
  [/^paymentsHome$/, 'payments'],
  [/^traloPay/, 'paymentsSummary'],
  [/^paymentsPlans$/, 'suscriptionPlans'],
  [/^editProfileProfessional$/, 'personalArea'],
  [/^team$/, 'team'],
]
/** Returns the section of a route, for layouts whose screens do not choose a section themselves. */
export const sectionOfRoute = (routeName: string) =>
  SECTION_NAMES.find(([regex]) => regex.test(routeName))?.[1] ?? (routeName in SECTIONS ? routeName : '')
