/**
 * Functions that return the settings of a business in the form in which the settings pages show and send them. The
 * server uses these functions, too, to detect that two users have changed the same setting.
 */
import type { Professional, ReportValues } from './contract/core'
import type {
  BookingSettings,
  ChatSettings,
  ColabSettings,
  Questionnaire,
  TermsSettings,
} from './contract/settings'
import type { Plan } from './contract/products'
import { wordIn } from './defaultWords'
import type { Complete } from './fields'
import { languageOf } from './people'
import { isGranted } from './permissions'

const yesOrNo = (isOn: unknown) => (isOn ? 'true' : 'false')
const minutes = (typed: string | number | undefined) =>
  typed === undefined || typed === '' ? undefined : Number(typed)

export const bookingSettings = ({
  bookingPreferences: stored = {},
}: Professional): Complete<BookingSettings> => ({
  since: stored.bookSince as BookingSettings['since'],
  limitTimeSchedule: yesOrNo(stored.limitTimeToSchedule),
  limitTimeCancel: yesOrNo(stored.limitTimeToCancel),
  minutesLimitSchedule: stored.limitTimeToSchedule ? minutes(stored.minutesLimitSchedule) : undefined,
  minutesLimitCancel: stored.limitTimeToCancel ? minutes(stored.minutesLimitCancel) : undefined,
  seeLimitForBook: !!stored.seeLimitForBook,
  seeSessionAttendees:
    stored.seeSessionAttendees === 'all' || stored.seeSessionAttendees === 'none'
      ? stored.seeSessionAttendees
      : 'count',
  startSessionNotify: !!stored.startSessionNotify,
})

export const chatSettings = ({ preferences }: Professional) => {
  const { withAll, preferencesLimitChat, calEventFeedBackMsg } = preferences?.chat ?? {}
  const isLimited = preferencesLimitChat?.limitChat === 'true'
  return {
    _value: withAll === 'no' ? 'no' : 'yes',
    _preferencesLimitChat: {
      limitChat: yesOrNo(isLimited),
      limitNumChat: isLimited ? Number(preferencesLimitChat?.limitNumChat) || 0 : -1,
    },
    _calEventFeedBackMsg: !!calEventFeedBackMsg,
  } satisfies Complete<ChatSettings>
}

/** The permissions of collaborators, in the order of the arguments of `saveColabConfig`. */
export const COLAB_SETTINGS = [
  'user_info',
  'contentAccess',
  'editUserInfo',
  'addForms',
  'accessSessions',
  'validateContent',
  'accessPlanAndProducts',
  'fileClient',
  'calendarCols',
  'addNewClientsCol',
] as const

export const colabSettings = (own: Professional) =>
  Object.fromEntries(COLAB_SETTINGS.map(name => [name, isGranted(name, own)])) as Required<ColabSettings>

export const questionnaire = (own: Professional) => {
  const stored = own.preferences?.signUpQuestions ?? {}
  const word = (text = '') => wordIn(languageOf(own), text)
  return {
    _objective1: word(stored.objective1),
    _desc1: word(stored.desc1),
    _objective2: word(stored.objective2),
    _desc2: word(stored.desc2),
    _objective3: word(stored.objective3),
    _desc3: word(stored.desc3),
    _askClientWeight: stored.askWeight ?? true,
    _askMetricsDefaut: stored.askMetricsDefault ?? true,
    _askClientHeight: stored.askHeight ?? true,
    _askObjective: stored.askObjective ?? true,
  } satisfies Complete<Questionnaire>
}

export const termsSettings = ({ preferences }: Professional): TermsSettings => ({
  terms: preferences?.terms?.terms ?? '',
  privacy_policy: preferences?.terms?.privacy_policy ?? '',
})

export const currencySetting = ({ preferences }: Professional) => ({
  selectedCurrency: preferences?.payments?.currency ?? 'eur',
})

/** Returns the maximum number of active clients. -1: no limit. */
export const mostClients = ({ paymentsData }: Professional) => paymentsData?.maxActiveClients ?? -1

export type Report = Record<string, ReportValues>

/**
 * Returns what a collaborator earns and has to do for each plan, for the report about the collaborators. Plans without
 * saved values get default values.
 */
export const reportOf = (
  { configurations }: Pick<Professional, 'configurations'>,
  plans: readonly Plan[],
): Report =>
  Object.fromEntries(
    plans.map(({ _id, price, firstMonthExtra }) => {
      const saved = configurations?.collReport?.[_id]
      const values: ReportValues = {
        colabPrice: saved ? (saved.colabPrice ?? '') : String(price),
        numTask: saved ? (saved.numTask ?? '') : '1',
        numNutriPlan: saved ? (saved.numNutriPlan ?? '') : '0',
      }
      return [
        _id,
        firstMonthExtra
          ? { ...values, colabFirstPrice: saved?.colabFirstPrice || String(firstMonthExtra) }
          : values,
      ]
    }),
  )
