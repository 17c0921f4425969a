import type { MethodArgs } from '@/both/contract'
import type { BookingSettings } from '@/both/contract/settings'
import { removeUndefined } from '@/both/fields'
import {
  bookingSettings,
  chatSettings,
  COLAB_SETTINGS,
  colabSettings,
  currencySetting,
  questionnaire,
  reportOf,
  termsSettings,
} from '@/both/ownSettings'
import { webAddress } from '@/both/webAddress'
import { applyChange, applyChanges } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { ownerOnly, signedIn } from '../../rights/rights'
import { settings } from '../../settings'
import { db } from '../../store/store'
import { changeOwnProfile, changePreferenceGroup } from './changeProfile'
import { applyTeamLimit } from './chatLimits'

export const methods = defineMethods({
  changeAppMenu(caller, userId, type) {
    if (userId !== signedIn(caller)) refuse('notAllowed')
    changeOwnProfile(caller, own => (own.appFooterType = type))
  },
  bookingPreferences(caller, changes, start) {
    const stored = bookingSettings(ownerOnly(caller))
    const limits = toStoredBooking({ ...stored, ...applyChanges(stored, start, changes) })
    changeOwnProfile(caller, own => (own.bookingPreferences = { ...own.bookingPreferences, ...limits }))
  },
  externalViewConfig: (caller, isShown) =>
    changePreferenceGroup(caller, 'library', { btnViewSessionExternal: isShown }),
  visibleDaysProgram(caller, days, start) {
    const stored = ownerOnly(caller).preferences?.programVisibleDays ?? 0
    changePreferences(caller, { programVisibleDays: applyChange(stored, start, days) })
  },
  modeWorkoutDefault(caller, mode, start) {
    const stored = ownerOnly(caller).preferences?.workout?.modeDefault
    changePreferenceGroup(caller, 'workout', { modeDefault: applyChange(stored, start, mode) })
  },
  biblioTraloContentVisibility: (caller, isShown) =>
    changePreferenceGroup(caller, 'library', { senvaraContent: isShown }),
  printConfig: (caller, workout, nutriPlan) =>
    changePreferenceGroup(caller, 'print', removeUndefined({ workout, nutriPlan })),
  archiveConfig: (caller, archiveCalEvent) => changePreferences(caller, { archiveCalEvent }),

  chatPreferences(caller, { _updateAllClients, ...changes }, start) {
    const own = ownerOnly(caller)
    const stored = chatSettings(own)
    const chat = { ...stored, ...applyChanges(stored, start, changes) }
    changePreferenceGroup(caller, 'chat', {
      withAll: chat._value,
      preferencesLimitChat: chat._preferencesLimitChat,
      calEventFeedBackMsg: chat._calEventFeedBackMsg,
    })
    applyTeamLimit(own, ownerOnly(caller), _updateAllClients)
  },
  chatWelcomeMsg(caller, text, start) {
    const stored = ownerOnly(caller).preferences?.chat?.welcomeMsg ?? ''
    changePreferenceGroup(caller, 'chat', { welcomeMsg: applyChange(stored, start, text) })
  },
  notifyConfig: (caller, notifyCalEvent, notifyRenewal) =>
    changePreferences(caller, removeUndefined({ notifyCalEvent, notifyRenewal })),

  saveColabConfig(caller, ...args) {
    const changes = Object.fromEntries(COLAB_SETTINGS.map((name, at) => [name, args[at] as boolean]))
    const start = args[COLAB_SETTINGS.length] as MethodArgs<'saveColabConfig'>[10]
    changePreferenceGroup(caller, 'colab', applyChanges(colabSettings(ownerOnly(caller)), start, changes))
  },
  updateConfigInform(caller, { configInform, start }) {
    const ids = Object.keys(configInform)
    const plans = db.SubscriptionPlans.find({ _id: { $in: ids }, owner: ownerOnly(caller)._id })
    if (plans.length < ids.length) refuse('notFound')
    changeOwnProfile(caller, own => {
      const changed = applyChanges(reportOf(own, plans), start, configInform)
      const collReport = { ...own.configurations?.collReport, ...changed }
      own.configurations = { ...own.configurations, collReport }
    })
  },

  saveCuestionarioConfig(caller, changes, start) {
    const stored = questionnaire(ownerOnly(caller))
    const merged = { ...stored, ...applyChanges(stored, start, changes) }
    const objectives = [merged._objective1, merged._objective2, merged._objective3]
    if (!objectives.every(objective => objective.trim())) refuse('noObjective')
    changePreferenceGroup(caller, 'signUpQuestions', {
      objective1: merged._objective1,
      desc1: merged._desc1,
      objective2: merged._objective2,
      desc2: merged._desc2,
      objective3: merged._objective3,
      desc3: merged._desc3,
      askWeight: merged._askClientWeight,
      askHeight: merged._askClientHeight,
      askObjective: merged._askObjective,
      askMetricsDefault: merged._askMetricsDefaut,
    })
  },
  termsCondProfessionals(caller, terms, privacy_policy, start) {
    const typed = removeUndefined({ terms: addressOf(terms), privacy_policy: addressOf(privacy_policy) })
    changePreferenceGroup(caller, 'terms', applyChanges(termsSettings(ownerOnly(caller)), start, typed))
  },
  saveModifyTax: (caller, { modifyTax }) => changePreferenceGroup(caller, 'payments', { modifyTax }),
  saveCurrencyType(caller, wanted, start) {
    const { selectedCurrency } = applyChanges(currencySetting(ownerOnly(caller)), start, wanted)
    if (!settings.currencies.some(({ name }) => name === selectedCurrency)) refuse('badCurrency')
    changePreferenceGroup(caller, 'payments', { currency: selectedCurrency })
  },
})

type Preferences = NonNullable<ReturnType<typeof ownerOnly>['preferences']>
const changePreferences = (caller: Parameters<typeof changeOwnProfile>[0], fields: Partial<Preferences>) =>
  changeOwnProfile(caller, own => (own.preferences = { ...own.preferences, ...fields }))

/**
 * Returns the settings for bookings as they are stored. Throws if a limit is switched on without its minutes, because
 * it would have no effect.
 */
function toStoredBooking(wanted: BookingSettings) {
  const [toSchedule, toCancel] = [wanted.limitTimeSchedule === 'true', wanted.limitTimeCancel === 'true']
  const { minutesLimitSchedule, minutesLimitCancel } = wanted
  if ((toSchedule && minutesLimitSchedule === undefined) || (toCancel && minutesLimitCancel === undefined))
    refuse('noMinutes')
  return {
    bookSince: wanted.since,
    limitTimeToSchedule: toSchedule,
    minutesLimitSchedule: toSchedule ? minutesLimitSchedule : undefined,
    limitTimeToCancel: toCancel,
    minutesLimitCancel: toCancel ? minutesLimitCancel : undefined,
    seeLimitForBook: toSchedule && !!wanted.seeLimitForBook,
    seeSessionAttendees: wanted.seeSessionAttendees,
    startSessionNotify: wanted.startSessionNotify,
  }
}

/**
 * Returns a valid web address, which clients and visitors can open, or throws. An empty text deletes the stored
 * address.
 */
function addressOf(typed: string | undefined) {
  if (!typed?.trim()) return typed && ''
  return webAddress(typed) ?? refuse('badAddress')
}
