/**
 * Valid arguments for `strangers.test.ts`, for methods that refuse random arguments, and documents on which these
 * methods can work.
 */
import type { CheckedArgs, MethodName } from '@/both/contract'
import type { SentAppointment } from '@/both/contract/appointments'
import type { Program } from '@/both/contract/programs'
import { asEdited, landingOf } from '@/both/landing'
import { randomId } from '@/both/ids'
import { willBeCharged } from '@/both/clientSubscription'
import { BODY_WEIGHT } from '@/both/storedWords'
import { now } from '../../time/clock'
import { ACCOUNTS, CARD_ACCOUNT, CLIENT, COLLABORATORS, daysFromNow, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { answersOf, cardOf, PASSWORD, type TestClient } from '../../testing'
import { sign } from '../signatures'
import { hashOf, issueToken } from '../signIns'

const EMAIL = 'somebody.new@example.com'
const ANSWERS = [{ question: '¿Qué tal?', answer: 'Bien' }]

/** Adds documents that some methods need, and that the sample data does not contain. Call it inside a transaction. */
export function writeMissingData() {
  const program = db.Programs.findOne({ owner: PROFESSIONAL })!
  const waiting = {
    _id: 'waitingProgram',
    owner: COLLABORATORS[0]!,
    type: 'programs',
    validated: false,
  } as const
  db.ItemsToValidate.insert({ ...program, ...waiting })
  db.Professionals.change(PROFESSIONAL, ({ personalData }) => {
    personalData!.activeCampaign = { URL: 'https://shop.example.com' }
  })
  db.SessionTypes.insert({ ...db.SessionTypes.findOne({ team: PROFESSIONAL })!, _id: 'unusedType' })
  const [from, to] = [{ _id: PROFESSIONAL }, { _id: CLIENT }]
  db.Messages.insert({ _id: 'unseenMessage', from, to, content: 'Hola', createdAt: now(), seen: false })
  db.Clients.change(CLIENT, ({ personalData }) => {
    const initialForm = [{ question: '¿Qué tal?' }]
    Object.assign(personalData, { initialForm, initialFormCompleted: false })
  })
  const [owner, client] = [db.Professionals.findOne(PROFESSIONAL)!, db.Clients.findOne(CLIENT)!]
  db.Documents.insert({ ...db.Documents.findOne()!, _id: 'ownDocument', userId: owner.userId })
  const member = db.Professionals.findOne(COLLABORATORS[0])!
  db.Documents.insert({ ...db.Documents.findOne()!, _id: 'colleaguesDocument', userId: member.userId })
  db.Images.insert({ ...db.Images.findOne()!, _id: 'ownPhoto', userId: client.userId })
  const voucherOffer = { type: 'sessionsBonus', name: 'Diez', sessions: '10' } as const
  const tag = { type: 'client', professionalId: PROFESSIONAL, createdAt: now() } as const
  db.Tags.insert({ ...tag, _id: 'voucherTag', name: 'con bono', automations: [voucherOffer] })
  const event = { clientId: CLIENT, professionalId: PROFESSIONAL, completed: false, removed: false }
  const archiving = { type: 'archiveClient', title: 'Archivar', days: '9', date: daysFromNow(9) } as const
  db.CalEvents.insert({
    ...event,
    ...archiving,
    _id: 'plannedArchiving',
    createdAt: now(),
    updatedAt: now(),
  })
  const isBookable = { public: true, owner: PROFESSIONAL, date: { $gt: daysFromNow(2) } } as const
  const session = db.LiveSessions.findOne(isBookable)!
  const hannah = db.Professionals.findOne(COLLABORATORS[1])!
  db.Professionals.insert({ ...hannah, _id: 'idleMember', userId: undefined })
  const people = { participants: [CLIENT], participantsLog: [], tags: 'public' as const }
  db.LiveSessions.insert({ ...session, _id: 'bookedSession', ...people })
}

/**
 * Adds invitations and links that work for everybody who knows their code. Call this function after `writeForeignData`,
 * which would copy them.
 */
export function writeSecrets() {
  db.Guests.insert({
    _id: 'invitation',
    type: 'collaborator',
    email: EMAIL,
    professionalId: PROFESSIONAL,
    createdAt: now(),
  })
  db.CardAccounts.insert({
    _id: 'acct_new',
    createdAt: now(),
    email: EMAIL,
    code: hashOf('connecting'),
    codeEndsAt: daysFromNow(2),
  })
  db.MeetingAccounts.insert({
    _id: 'meetings',
    room: 'https://example.com/j/meetings',
    code: hashOf('meeting'),
    codeEndsAt: daysFromNow(2),
  })
  const userId = db.Clients.findOne(CLIENT)!.userId!
  db.PasswordLinks.insert({ _id: hashOf('link'), userId, endsAt: daysFromNow(2) })
}

const appointment = (): SentAppointment => ({
  title: 'Valoración',
  sessionType: 'online',
  date: { type: 'nextDays', days: 7, dates: { startDate: now(), endDate: daysFromNow(30) } },
  duration: { number: 60, prev: 'minutes', type: 'preset' },
  slots: Array.from({ length: 7 }, (_, position) => ({ position, selected: false, slots: [] })),
  owner: PROFESSIONAL,
  categorySession: { _id: db.SessionTypes.findOne({ team: PROFESSIONAL })!._id },
  tags: [db.Tags.findOne({ professionalId: PROFESSIONAL })!._id],
})
const compliance = { day: 0, week: 0, month: 0 } as const
const notifications = { chat: false, tasks: false }
const VIDEO = {
  name: 'Saltos',
  url: 'https://youtu.be/rT7DgCr-3pg',
  description: '',
  tags: [],
  visibility: -1,
} as const
const FOOD: CheckedArgs<'addFood'> = [
  { es: 'Higo', default: 'Higo' },
  ...(['74', '0.3', '19.2', '0.8', '2.9', 'specific'] as const),
  ...([{ default: [] }, { default: [{ optionName: 'Unidad', optionValue: '50' }] }, ''] as const),
] as never
const RECIPE = { name: 'Gazpacho', description: '', tags: [], url: false, images: false } as const as never
const DOCUMENT = { name: 'Guía', description: '', visibleAllClients: false }
const handedIn = (_id: string) => db.ItemsToValidate.findOne(_id)!.handedInAt
const workout = () => {
  const { name, description, exercises } = db.Workouts.findOne({ owner: PROFESSIONAL })!
  return { name, description, exercises }
}
const program = () => {
  const { name, description, weeksCounter, program } = db.Programs.findOne({ owner: PROFESSIONAL }) as Program
  return { name, description, weeksCounter, program: program! }
}
const ownProgram = () => db.Programs.findOne({ owner: PROFESSIONAL })!._id
const nutritionPlan = () => {
  const plan = db.NutritionPlans.findOne({ owner: PROFESSIONAL })!
  const { name, description = '', meals = [], valuesTarget } = plan
  return { name, description, meals: [...meals], valuesTarget: valuesTarget! } as never
}
const GROUP = { name: 'Semana', description: '', planes: [{ id: 'sampleNutrition', name: 'Lunes' }] }
const heldPlan = () => db.Clients.findOne(CLIENT)!.nutrition!.plan![0]!._id
const notPaying = () => {
  const clients = db.Clients.find({ 'subscriptionData.professionalId': PROFESSIONAL })
  return clients.find(({ _id, subscriptionData }) => _id !== CLIENT && !willBeCharged(subscriptionData))!._id
}
const owing = () => {
  const { stripeCustomer: customer } = db.Clients.findOne(CLIENT)!.subscriptionData
  const invoice = db.CardInvoices.findOne({ customer })!
  transaction(() => db.CardInvoices.insert({ ...invoice, _id: 'in_owed', status: 'open' }))
  return CLIENT
}
const waitingForService = () =>
  db.Clients.findOne({
    'subscriptionData.professionalId': PROFESSIONAL,
    'subscriptionData.planActive': false,
  })!._id
const openTask = (type: 'workout' | 'cardio') =>
  db.CalEvents.findOne({ clientId: CLIENT, type, completed: false, removed: false })!
const evolution = () => db.Clients.findOne(CLIENT)!.evolution!
const goalOf = (id: string) => String(evolution().metrics!.find(metric => metric.id === id)!.goal ?? '')
const metricId = () => evolution().metrics!.find(({ id }) => id !== BODY_WEIGHT)!.id

const voucher = () =>
  db.Clients.findOne(CLIENT)!.subscriptionData.sessionVouchers!.find(
    ({ redeemDates }) => redeemDates?.length,
  )!
const typeId = () => db.SessionTypes.findOne({ team: PROFESSIONAL, removed: { $ne: true } })!._id

const product = () => {
  const automations = [{ type: 'sessionsBonus' as const, name: 'Diez', sessions: '10' }]
  return { name: 'Diez sesiones', description: '', visibleAllClients: true, automations }
}

const signedUp = async <Args>(who: TestClient, args: Args) => {
  await who.call('userSignup', EMAIL, 'a good password')
  return args
}

/** Valid arguments for methods that refuse all random arguments. */
export const VALID_ARGUMENTS: {
  [N in MethodName]?: (who: TestClient) => CheckedArgs<N> | Promise<CheckedArgs<N>>
} = {
  signIn: () => [ACCOUNTS.client, PASSWORD],
  resumeSignIn: () => [transaction(() => issueToken(db.Clients.findOne(CLIENT)!.userId!))],
  removeEmail: () => [EMAIL],
  addEmailClient: () => [EMAIL],
  addEmail: () => [EMAIL],
  updateAlternativeEmailPT: () => [EMAIL],
  saveCurrencyType: () => [{ selectedCurrency: 'eur' }],
  insertPixelAds: () => ['AW-1234567890'],
  insertPixelFb: () => ['1234567890'],
  insertActiveCampaign: () => ['https://shop.example.com', 'key'],
  userSignup: () => [EMAIL, 'a good password'],
  createProfessional: who => {
    const colors = { colorBackground: '#0f766e', colorText: '#ffffff' }
    const personalData = { ...colors, name: 'Eva', email: EMAIL, subdomain: 'evafit', originURL_tralo: '' }
    const consents = { terms: true, communications: false, updateDate: now() } as const
    const registerInfo = { registerType: 'A', registerStage: 0 } as const
    const info = { personalData, subscriptionData: { compliance }, notifications, consents, registerInfo }
    return signedUp(who, [info, EMAIL, 'professional', 'es'])
  },
  createCollaborator: who => {
    const personalData = { name: 'Eva', surname: 'Ruiz', email: EMAIL, images: { profileId: null } }
    const subscriptionData = { teamProfessional: PROFESSIONAL, status: 'active', compliance } as const
    const preferences = { settings: { language: 'es' } } as const
    const info = { guestId: 'invitation', personalData, subscriptionData, notifications, preferences }
    return signedUp(who, [info, { _id: 'invitation' }, EMAIL, 'collaborator'])
  },
  updateProfStage1Heavy: () => {
    const { business: subdomain = '' } = db.Professionals.findOne(PROFESSIONAL)!.personalData!
    return [{ professional: { _id: PROFESSIONAL, subdomain } }]
  },
  confirmEmail: () => {
    const { _id, email } = db.Users.findOne({ email: ACCOUNTS.client })!
    return [`${_id}.${sign(_id, email)}`]
  },
  passwordResetAccount: () => ['link'],
  resetPassword: () => ['link', 'a good password'],
  createClient: () => {
    const subscriptionData = { collaboratorId: [PROFESSIONAL] }
    const personalData = { name: 'Eva', surname: 'Ruiz', email: EMAIL }
    return [{ personalData, subscriptionData, evolution: {} }, PROFESSIONAL, EMAIL, 'clientInvitation']
  },
  sealTags: () => [['online']],
  addGuest: () => {
    const person = { email: EMAIL, name: 'Eva', surname: 'Ruiz', type: 'client' } as const
    return [{ _guest: { ...person, collaboratorId: [PROFESSIONAL] } }]
  },

  updateClientSignup: () => {
    const personalData = { name: 'Eva', surname: 'Ruiz', email: EMAIL }
    return [CLIENT, { personalData, subscriptionData: {}, evolution: {} }, PROFESSIONAL, EMAIL, 'client']
  },

  createAppointment: () => [{ appointment: appointment() }],
  updateAppointment: () => {
    const { _id } = db.Appointments.findOne({ owner: PROFESSIONAL })!
    return [{ appointment: { ...appointment(), _id }, start: appointment() }]
  },
  removeParticipantLiveSession: () => ['bookedSession', CLIENT],
  deleteSessionType: () => ['unusedType'],

  addEventNutritionToClient: () => {
    return [{ clientId: CLIENT, nutritionPlanId: heldPlan(), days: ['2031-02-03'] }]
  },
  removeEventToClient: () => [{ _id: 'plannedArchiving' }],
  updateEventToClient: () => [openTask('cardio'), openTask('cardio')._id, openTask('cardio')],
  setWorkoutResults: () => {
    const { _id, workout } = openTask('workout')
    const time = { hours: '1', minutes: '0', seconds: '0' }
    const exercises = [...workout!.exercises] as never
    const start = { exercises, resultGeneral: {}, images: [] }
    return [_id, exercises, { comments: '', time }, [], undefined, undefined, start]
  },
  setResultPhoto: () => [openTask('workout')._id, 'ownPhoto'],
  getPtsReferrals: () => [{ code: db.Professionals.findOne(PROFESSIONAL)!.personalData!.referralCode! }],
  createCheckoutSessionAcademy: () => ['course4'],
  completeVideo: () => [db.AcademyCourses.findOne('course4')!.sessions[0]!.url, PROFESSIONAL],
  setResults: () => [openTask('cardio')._id, { comments: 'Bien' }, undefined, { resultCardio: {} }],
  newPhotosForClient: () => [CLIENT, 'ownPhoto', null, null],
  removeCheckForClient: () => [CLIENT, evolution().checks![0]!.date],
  removePhotosForClient: () => [CLIENT, evolution().photos![0]!.date],
  updateMetricGoal: () => [CLIENT, '20', { id: metricId() }, goalOf(metricId())],
  removeMetricForClient: () => [CLIENT, metricId()],

  removeMessage: () => ['unseenMessage'],
  removeProgramFromGroup: () => [{ groupId: 'sampleGroupPark' }],
  addProgramToGroup: () => {
    const programId = 'sampleProgramRunning'
    return [{ groupId: 'sampleGroupAll', programId, startDate: '2100-01-31', addToCalendar: true }]
  },
  getResultsCommunityGroupEvent: () => [{ calEventsCommunityId: 'samplePostWorkout', type: 'workout' }],
  calEventByClientFromCommunity: () => [{ groupId: 'sampleGroupAll', calEventOrigin: 'samplePostCardio' }],
  archiveClient: () => [{ clientId: notPaying() }],
  deleteClient: () => [notPaying()],
  addMultiTagsClient: () => {
    const how = { overWriteTags: false, _allClients: false, forAutomation: false, _findFilters: {} }
    return [{ ...how, _inputTags: ['con bono'], _clientList: [CLIENT] }]
  },
  sendCompletedInitialForm: () => [CLIENT, ANSWERS],
  sendCompletedForm: () => [CLIENT, { id: 'form', questions: ANSWERS }],
  readFile: async who => [await who.call('export2CSV', [{ name: 'Eva' }], 'clients')],
  connectZoomAccount: () => ['meeting'],
  testZoomAccountConnection: () => {
    transaction(() => {
      const [_id, refresh_token] = [randomId(), randomId()]
      db.MeetingAccounts.insert({ _id, room: 'https://example.com/j/own', token: hashOf(refresh_token) })
      db.Professionals.change(PROFESSIONAL, own => void Object.assign(own, { zoomData: { refresh_token } }))
    })
    return []
  },
  expressAccountConnection: async who => {
    // This call refuses everybody but the owner of a team, before the next line changes any data.
    await who.call('countAllClients')
    transaction(() => db.Professionals.change(PROFESSIONAL, draft => delete draft.paymentsData))
    return ['connecting']
  },
  createPaymentIntent: () => [CARD_ACCOUNT],
  confirmTestCard: async who => {
    const { client_secret } = await who.call('createPaymentIntent', CARD_ACCOUNT)
    return [{ client_secret, card: 'succeeds' }]
  },
  settlePurchase: async who => [await cardOf(who)],
  checkStripePromoCode: () => ['BIENVENIDA', CARD_ACCOUNT],
  createSubscriptionIntent: async who => [
    { _id: 'samplePlan2' },
    PROFESSIONAL,
    answersOf(EMAIL),
    await cardOf(who),
  ],
  createInvoiceAddonIntent: async who => {
    const card = await cardOf(who)
    return [{ _id: 'sampleAddon4' }, PROFESSIONAL, card, { id: 'BIENVENIDA' }, '304.00', answersOf(EMAIL)]
  },
  openInvoiceOfPurchase: async who => [PROFESSIONAL, await cardOf(who)],
  updateStatusPaymentLeads: () => [{ _email: EMAIL, result: { error: { message: 'No' } } }],
  deleteCollaborator: () => ['idleMember'],
  withdrawInvitation: () => ['invitation'],
  modifyMaxActiveClients: () => [20],
  saveReceipt: () => {
    const { clientId, date } = db.Receipts.findOne({ clientId: CLIENT })!
    const products = [{ name: 'Camiseta', quantity: '1', price: '20', tax: '21' }]
    const common = { information: '', payMethod: 'cash', state: 'payed' } as const
    return [{ receipt: { clientId, date, products, disscount: { name: '', value: '' }, ...common } }]
  },
  createCreditNote: () => [
    { invoiceId: db.CardInvoices.findOne({ account: CARD_ACCOUNT, status: 'paid' })!._id, amount: 1 },
  ],

  updateLandingPage: () => [asEdited(landingOf(db.Professionals.findOne(PROFESSIONAL)!)), PROFESSIONAL],

  addSubscriptionPlan: () => [
    { ...product(), price: 49.9, taxStripeId: 'exento', frecuency: '1', trialPeriod: false },
  ],
  updateSubscriptionPlan: () => [{ ...product(), _id: 'samplePlan1' }],
  addAddonProduct: () => [{ ...product(), price: 49.9, taxStripeId: 'exento' }],
  updateAddonProduct: () => ['sampleAddon1', product()],
  addCouponToStripe: () => [{ id: 'VERANO', percent_off: '20', duration: 'once' }],
  stripeCouponDelete: () => ['BIENVENIDA'],

  voidOpenInvoices: () => [owing(), false],
  stripeChangeToOtherSub: () => [CLIENT, null, 'samplePlan4'],
  stripeUpdateCouponSubscription: () => [
    db.Clients.findOne(CLIENT)!.subscriptionData.stripeSubscription!,
    'BIENVENIDA',
  ],
  returnStatusPaymentItent: () => {
    const { stripeCustomer } = db.Clients.findOne(CLIENT)!.subscriptionData
    return [db.CardInvoices.findOne({ customer: stripeCustomer })!._id, null]
  },
  insertStartPlanSchedule: () => [{ clientInfo: { _id: waitingForService() }, newStartDate: daysFromNow(9) }],
  updateStartPlanSchedule: () => [{ scheduleId: waitingForService(), newStartDate: daysFromNow(9) }],

  updateVoucher: () => {
    const newVoucher = { name: 'Diez', sessions: '10', categorySession: [{ _id: typeId(), name: 'Yoga' }] }
    return [{ clientId: CLIENT, idVoucher: voucher().id, newVoucher, updateAll: false }]
  },
  redeemSessionVoucherToClient: () => {
    const session = { sessionDate: '2100-01-31', comment: '', professionalId: PROFESSIONAL }
    return [CLIENT, { voucherId: voucher().id, ...session, categorySession: typeId() }, false]
  },
  editRedeemSessionVoucherToClient: () => {
    const change = { comment: 'Bien', categorySession: typeId() }
    return [CLIENT, { voucherId: voucher().id, redeemId: voucher().redeemDates![0]!.id, change }]
  },
  updateVoucherExpirationDate: () => [CLIENT, voucher().id, '2100-01-31'],
  updateVoucherSendHistory: () => [CLIENT, voucher().id, true],

  addDocument: () => [{ ...DOCUMENT, docId: 'ownDocument' }, false],
  addDocumentToValidate: () => [{ ...DOCUMENT, docId: 'ownDocument' }],
  updateDocToValidate: () => [DOCUMENT, 'sampleWaitingDocument', DOCUMENT],
  validateExercise: () => ['sampleWaitingExercise', handedIn('sampleWaitingExercise')],
  validateDocument: () => ['sampleWaitingDocument', false, handedIn('sampleWaitingDocument')],
  updateProgram: () => [program() as never, ownProgram(), program() as never],
  updateProgramReturnValidation: () => [program() as never, ownProgram(), program() as never],
  removeProgramToClient: () => [program() as never, ownProgram(), 'me', now(), 0, program() as never],
  updateProgramToValidate: () => [program() as never, 'waitingProgram', program() as never],
  validateProgram: () => ['waitingProgram'],
  removeProgramCalEventsToClient: () => {
    const { _id, programs } = db.Clients.findOne({ programs: { $elemMatch: { removed: false } } })!
    const { idProgram, idClientProgram } = programs!.find(({ removed }) => !removed)!
    return [idProgram, idClientProgram, _id, true]
  },
  assignMassiveEvents: () => {
    const { _id } = db.FilesForClients.findOne({ owner: PROFESSIONAL, _id: { $ne: 'sampleDocument5' } })!
    const choice = { selectedClients: [CLIENT], allClientsCheck: false, filterTags: [] }
    return [{ ...choice, assignAndOr: 'and', typeEvent: 'documento', event: { _id } }]
  },
  removeClientCalEvents: () => {
    const choice = { clientsId: [CLIENT], selectedTags: [] }
    return [{ ...choice, libraryEventId: 'sampleDocument5', type: 'document', date: now() }]
  },
  addFood: () => FOOD,
  addFoodToValidate: () => FOOD,
  updateFood: () => ['sampleFood_specific3', ...FOOD, FOOD],
  updateFoodReturnValidation: () => ['sampleFood_specific3', ...FOOD, FOOD],
  updateFoodToValidate: () => ['sampleWaitingFood', ...FOOD, FOOD],
  validateFood: () => ['sampleWaitingFood', handedIn('sampleWaitingFood')],
  removeFood: () => ['sampleFood_specific3'],
  addRecipePrivate: () => [RECIPE],
  addRecipeToValidate: () => [RECIPE],
  updateRecipe: () => [RECIPE, 'sampleRecipe1', RECIPE],
  updateRecipeReturnValidation: () => [RECIPE, 'sampleRecipe1', RECIPE],
  updateRecipeToValidate: () => [RECIPE, 'sampleWaitingRecipe', RECIPE],
  validateRecipe: () => ['sampleWaitingRecipe', handedIn('sampleWaitingRecipe')],
  removeRecipe: () => ['sampleRecipe1'],
  addVideoSessionPrivate: () => [VIDEO as never],
  addVideoSessionToValidate: () => [VIDEO as never],
  updateVideoSession: () => [VIDEO as never, 'sampleVideo1', VIDEO as never],
  updateVideoSessionReturnValidation: () => [VIDEO as never, 'sampleVideo1', VIDEO as never],
  updateVideoSessionToValidate: () => [VIDEO as never, 'sampleWaitingVideo', VIDEO as never],
  validateVideoSession: () => ['sampleWaitingVideo', handedIn('sampleWaitingVideo')],
  updateNutritionPlanOfClient: () => [nutritionPlan(), CLIENT, heldPlan(), nutritionPlan()],
  addGroupNutriPlan: () => [[{ id: 'sampleNutrition', name: 'Lunes' }], 'Semana', ''],
  updateGroupNutrition: () => [{ ...GROUP, id: 'sampleNutritionGroup' }],
  addGroupNutritionToClient: () => ['sampleNutritionGroup', CLIENT],
  updateProgramNutri: () => [
    { name: 'Verano', description: 'Dos semanas', program: { weeks: [] } },
    'sampleNutritionProgramLoad',
  ],
  updateNutPlanVisibility: () => [CLIENT, heldPlan(), false],
  removeNutritionPlanToClient: () => [CLIENT, heldPlan()],
  updateNutritionPlan: () => [nutritionPlan(), 'sampleNutrition', nutritionPlan()],
  updateNutritionPlanToValidate: () => [nutritionPlan(), 'sampleWaitingNutrition', nutritionPlan()],
  calculateConcretePlanMarketList: () => [CLIENT, [heldPlan()], ['2']],
  validateNutritionPlan: () => ['sampleWaitingNutrition', handedIn('sampleWaitingNutrition')],
  updateWorkoutToValidate: () => [workout() as never, 'sampleWaitingWorkout', workout() as never],
  validateWorkout: () => ['sampleWaitingWorkout', handedIn('sampleWaitingWorkout')],
}
