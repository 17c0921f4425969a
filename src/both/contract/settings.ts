import { z } from 'zod'
import { PAY, WORKLOAD } from '../bounds'
import { language, ownMetric, reportValues } from './core'
import { addedLater, done, numericText, id, idOf, limited, method, moment, text, upTo } from './define'

const email = text(320)
const fileId = text(64)
const color = z.string().regex(/^#([\da-f]{3}|[\da-f]{6})$/i)
const theme = z.object({
  colorBackground: color.optional(),
  colorText: color.optional(),
  headerDegraded: z.boolean().optional(),
})
/** A setting that is stored as a text instead of a boolean. */
const yesOrNo = z.enum(['true', 'false'])

const booking = z.object({
  since: z.enum(['week', 'day']).optional(),
  limitTimeSchedule: yesOrNo.optional(),
  limitTimeCancel: yesOrNo.optional(),
  minutesLimitSchedule: z.number().int().min(0).max(525_600).optional(),
  minutesLimitCancel: z.number().int().min(0).max(525_600).optional(),
  seeLimitForBook: z.boolean().optional(),
  seeSessionAttendees: z.enum(['all', 'count', 'none']).optional(),
  startSessionNotify: z.boolean().optional(),
})
export type BookingSettings = z.infer<typeof booking>

const chat = z.object({
  _value: z.enum(['yes', 'no']).optional(),
  _preferencesLimitChat: z
    .object({ limitChat: yesOrNo, limitNumChat: z.number().int().min(-1).max(1_000_000) })
    .optional(),
  _calEventFeedBackMsg: z.boolean().optional(),
})
export type ChatSettings = z.infer<typeof chat>

const objective = text(22).optional()
const description = text(50).optional()
const questionnaire = z.object({
  _objective1: objective,
  _desc1: description,
  _objective2: objective,
  _desc2: description,
  _objective3: objective,
  _desc3: description,
  _askClientWeight: z.boolean().optional(),
  _askMetricsDefaut: z.boolean().optional(),
  _askClientHeight: z.boolean().optional(),
  _askObjective: z.boolean().optional(),
})
export type Questionnaire = z.infer<typeof questionnaire>

const flag = z.boolean().optional()
const colab = z.object({
  user_info: flag,
  contentAccess: flag,
  editUserInfo: flag,
  addForms: flag,
  accessSessions: flag,
  validateContent: flag,
  accessPlanAndProducts: flag,
  fileClient: flag,
  calendarCols: flag,
  addNewClientsCol: flag,
})
export type ColabSettings = z.infer<typeof colab>

const terms = z.object({ terms: text(2000), privacy_policy: text(2000) })
export type TermsSettings = z.infer<typeof terms>

const pay = numericText(PAY).optional()
const workload = numericText(WORKLOAD).optional()
const report = reportValues.extend({
  colabFirstPrice: pay,
  colabPrice: pay,
  numTask: workload,
  numNutriPlan: workload,
})
const configInform = upTo(500_000, z.record(idOf('SubscriptionPlans'), report))
const pixel = text(100)
const visibleDays = z.number().int().min(0).max(89)
const workoutMode = z.enum(['standard', 'simple']).optional()
const currency = z.object({ selectedCurrency: text(10) })

// Missing fields keep their stored value. The last argument of many methods is the value before the edit, so that the
// server notices changes by other users. Settings that are only on or off do not need this argument.
export const methods = {
  /** The second argument is the id of the new photo, the third the id of the new logo. */
  updateLogoOrImage: method(
    'team',
    [
      idOf('Professionals'),
      fileId.optional(),
      fileId.optional(),
      addedLater(z.object({ photo: fileId.optional(), logo: fileId.optional() })),
    ],
    done,
  ),
  /** Mails a link to the user's new email address. Once the link is opened, the user signs in with the new address. */
  addEmail: method(limited('lookups', 'team'), [email], done),
  /** Sets the email address that clients see. */
  updateAlternativeEmailPT: method('team', [email, addedLater(email)], done),
  updateTheme: method(
    'team',
    [theme.extend({ professionalId: idOf('Professionals') }), addedLater(theme)],
    done,
  ),

  changeAppMenu: method('owner', [idOf('Users'), z.enum(['nutrition', 'sessions'])], done),
  bookingPreferences: method('owner', [booking, addedLater(booking)], done),
  externalViewConfig: method('owner', [z.boolean()], done),
  visibleDaysProgram: method('owner', [visibleDays, addedLater(visibleDays)], done),
  /** Sets which mode is preselected for new workouts, if any. The last argument is the mode before the edit. */
  modeWorkoutDefault: method('owner', [workoutMode, workoutMode], done),
  biblioTraloContentVisibility: method('owner', [z.boolean()], done),
  /** Sets whether clients can print workouts, and whether they can print nutrition plans. */
  printConfig: method('owner', [flag, flag], done),
  archiveConfig: method('owner', [z.boolean()], done),

  /** With `_updateAllClients`, the team's limit replaces the limits of all clients. */
  chatPreferences: method('owner', [chat.extend({ _updateAllClients: z.boolean() }), addedLater(chat)], done),
  chatWelcomeMsg: method('owner', [text(5000), addedLater(text(5000))], done),
  /**
   * Sets whether clients get a mail when something is planned for them, and whether they get a mail before a renewal.
   */
  notifyConfig: method('owner', [flag, flag], done),

  /**
   * Sets the permissions of the collaborators. The first ten arguments are in the order of `COLAB_SETTINGS`. The last
   * argument contains the permissions before the edit.
   */
  saveColabConfig: method(
    'owner',
    [flag, flag, flag, flag, flag, flag, flag, flag, flag, flag, addedLater(colab)],
    done,
  ),
  /** Sets the values for the report about the collaborators, by the id of the plan. Missing plans keep their values. */
  updateConfigInform: method(
    'owner',
    [z.object({ configInform, start: addedLater(z.record(idOf('SubscriptionPlans'), reportValues)) })],
    done,
  ),

  saveCuestionarioConfig: method('owner', [questionnaire, addedLater(questionnaire)], done),
  termsCondProfessionals: method(
    'owner',
    [text(2000).optional(), text(2000).optional(), addedLater(terms.partial())],
    done,
  ),
  saveModifyTax: method('owner', [z.object({ modifyTax: z.boolean() })], done),
  saveCurrencyType: method('owner', [currency, addedLater(currency)], done),
  languageConfig: method('team', [language, addedLater(language)], done),

  newCustomMetricForProfessional: method('owner', [ownMetric], done),
  deleteCustomMetricForProfessional: method('owner', [id], done),
  updateCustomMetricForAllClients: method('owner', [], done),

  insertPixelAds: method('owner', [pixel, addedLater(pixel)], done),
  deletePixelAds: method('owner', [], done),
  insertPixelFb: method('owner', [pixel, addedLater(pixel)], done),
  deletePixelFb: method('owner', [], done),
  /**
   * Connects an account at the email marketing service. Arguments: the address and the key of the account. Throws if
   * the service does not respond.
   */
  insertActiveCampaign: method('owner', [text(500), text(500)], done),
  deleteActiveCampaign: method('owner', [], done),
  /** Adds all clients as contacts to the account at the email marketing service. */
  intergationActiveCampaign: method('owner', [idOf('Professionals')], done),

  /**
   * Returns the report about the pay and the work of the collaborators in a period. The first and the last day are
   * included.
   */
  downloadInfoColl: method(
    'owner',
    [
      z.object({
        stripe_user_id: text(200).optional(),
        _isProfessional: z.boolean(),
        _professionalId: idOf('Professionals'),
        startDate: moment,
        endDate: moment,
        configInform,
      }),
    ],
    z.array(z.record(z.string(), z.union([z.string(), z.number()]))),
  ),
}
