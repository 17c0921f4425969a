import { z } from 'zod'
import { PAY, WORKLOAD } from '../bounds'
import { language, ownMetric, reportValues } from './core'
import { addedLater, done, figure, id, idOf, limited, method, moment, text, upTo } from './define'

const email = text(320)
const fileId = text(64)
const color = z.string().regex(/^#([\da-f]{3}|[\da-f]{6})$/i)
const theme = z.object({
  colorBackground: color.optional(),
  colorText: color.optional(),
  headerDegraded: z.boolean().optional(),
})
/** For settings that are stored as texts. */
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

const pay = figure(PAY).optional()
const workload = figure(WORKLOAD).optional()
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

// Missing fields keep their stored value. The last argument of many methods is the value when the user began to edit:
// with it, the server notices changes that others have made since. Settings that are only on or off do not need it.
export const methods = {
  /** The second and the third argument are the ids of the photo and the logo. */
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
  /** Mails a link to the new address. Once it is opened, the user signs in with this address. */
  addEmail: method(limited('asking', 'team'), [email], done),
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
  /** Without a mode, none is preselected. */
  modeWorkoutDefault: method('owner', [workoutMode, workoutMode], done),
  biblioTraloContentVisibility: method('owner', [z.boolean()], done),
  /** Whether clients can print workouts, and whether they can print nutrition plans. */
  printConfig: method('owner', [flag, flag], done),
  archiveConfig: method('owner', [z.boolean()], done),

  /** With `_updateAllClients`, the team's limit replaces the limits of all clients. */
  chatPreferences: method('owner', [chat.extend({ _updateAllClients: z.boolean() }), addedLater(chat)], done),
  chatWelcomeMsg: method('owner', [text(5000), addedLater(text(5000))], done),
  /** Whether clients get a mail when something is planned for them, and before a renewal. */
  notifyConfig: method('owner', [flag, flag], done),

  /** The permissions in the order of `ColabSettings`. */
  saveColabConfig: method(
    'owner',
    [flag, flag, flag, flag, flag, flag, flag, flag, flag, flag, addedLater(colab)],
    done,
  ),
  /** The stored values of other plans stay unchanged. */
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
  /** Arguments: the address and the key of the account. Throws if the account does not answer. */
  insertActiveCampaign: method('owner', [text(500), text(500)], done),
  deleteActiveCampaign: method('owner', [], done),
  /** Adds the clients as contacts to the account. */
  intergationActiveCampaign: method('owner', [idOf('Professionals')], done),

  /** Returns what the collaborators have done between two days, both included. */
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
