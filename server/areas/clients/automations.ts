/**
 * Automations are the things that clients automatically get with a tag, a plan or an add-on, for example a program, a
 * form, a voucher or other tags. `effects` has a function for each type of automation.
 */
import type { Automation, AutomationOf, AutomationType } from '@/both/contract/automations'
import type { Client } from '@/both/contract/clients'
import { daysAfter, monthsAfter } from '@/both/days'
import { findNeededPermissions, type Team } from '@/both/permissions'
import { contentOf } from '@/both/sessionVouchers'
import { normalTagName } from '@/both/storedWords'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { refuse } from '../../rights/refuse'
import { isPermitted, permittedAll, presentMembers, teamOf } from '../../rights/rights'
import { onDue, schedule } from '../../work/dueWork'
import { db } from '../../store/store'
import { atLocal, dayIn } from '../../time/timeZones'
import { sendMessage, findSenderFor } from '../chat'
import { groupsEnteredBy } from '../groups'
import { inLibrary } from '../library'
import { giveNutrition } from '../nutrition'
import { zoneOfPlan } from '../payments'
import { comingPrograms, giveProgram, isRunning, programOf } from '../programs'
import { sendForm, waitsForAnswers } from '../forms'
import { giveVoucher, zoneOfClient } from '../vouchers'
import { archiveAfter } from './archiving'
import { addCarers } from './carers'
import { giveAddonLimit, giveLimit } from './productLimits'
import { updateClientTagsOfProfessional } from './usedTags'

/**
 * The tags whose automations have already run. Tags can give each other, so without this set, the automations could run
 * in an endless loop.
 */
type FinishedTags = Set<string>
interface Origin {
  /** The id of the plan or add-on that contains the automations. */
  productId?: string
  /** The id of the invoice for an add-on. */
  invoice?: string
  /** What the client has just bought. Undefined after a change from another plan with nutrition. */
  bought?: 'subscription' | 'addon'
  finishedTags: FinishedTags
}
type Effects = {
  [T in AutomationType]: (clientId: string, automation: AutomationOf<T>, origin: Origin) => void
}

const changeClient = (id: string, edit: (client: Client) => void) => db.Clients.change(id, edit)

const teamOfClient = (clientId: string) =>
  presentMembers(db.Clients.findOne(clientId)!.subscriptionData.professionalId)

const effects: Effects = {
  iniChat: (clientId, { message }) => schedule({ kind: 'greet', at: now(), payload: { clientId, message } }),
  clientTags: (clientId, { tags, overWriteTags }, { finishedTags }) => {
    // The list is empty if all of its tags were deleted. The client then keeps the present tags.
    if (tags.length) addTags(clientId, tags, !!overWriteTags, finishedTags)
  },
  collaborator: (clientId, { collaboratorId }) => {
    const team = teamOfClient(clientId)
    addCarers(
      clientId,
      collaboratorId.filter(id => team.includes(id)),
    )
  },
  autoForm: (clientId, { formId }) => {
    const { professionalId } = db.Clients.findOne(clientId)!.subscriptionData
    for (const form of db.Forms.find({ ...inLibrary(professionalId), _id: { $in: formId } })) {
      // A client who has answered a form can get it again, but not while the client still has to answer it.
      if (!waitsForAnswers(clientId, form)) sendForm(clientId, form)
    }
  },
  workoutProgram(clientId, { programId, startDate }, { productId }) {
    const client = db.Clients.findOne(clientId)!
    const { subscriptionData, programs = [] } = client
    const by = subscriptionData.professionalId
    const start = findFirstDay(startDate, dayIn(zoneOfClient(client)))
    // A tag does not start a program that is already running. Only a purchase starts the program again.
    if (!productId && programs.some(isRunning(programId, start))) return
    const program = db.Programs.findOne({ ...inLibrary(by, true), _id: programId })
    if (program) giveProgram({ program, clientId, by, start })
  },
  groupNutrition: (clientId, { groupId }, { bought }) => giveNutrition(clientId, groupId, bought),
  limitChat: (clientId, automation, { productId }) =>
    productId ? giveAddonLimit(clientId, automation, productId) : giveLimit(clientId, automation),
  archiveClient: (clientId, { days }) => {
    const at = now()
    at.setDate(at.getDate() + Number(days))
    archiveAfter(clientId, at)
  },
  clientServices: (clientId, { services }) =>
    changeClient(clientId, ({ personalData }) => (personalData.services = services)),
  initiatePlan(clientId, { startDate, dayStart }) {
    const client = db.Clients.findOne(clientId)!
    if (client.subscriptionData.planActive !== false) return
    const zone = zoneOfPlan(client)
    const today = dayIn(zone)
    const day =
      startDate === 'dayMonth' ? findNextDateOfMonth(today, Number(dayStart)) : findFirstDay(startDate, today)
    const at = day === today ? now() : atLocal(day, 0, zone)
    schedule({ kind: 'initiateService', key: clientId, at, payload: clientId })
  },
  sessionsBonus(clientId, automation, { productId, invoice }) {
    const { generatedBy } = automation
    giveVoucher(clientId, contentOf(automation), { generatedBy, sessionVoucherId: productId, invoice })
  },
}

// Sends the greeting after all automations have run, because they may assign the trainer who is its sender.
onDue<{ clientId: string; message: string }>('greet', ({ clientId, message }) => {
  const client = db.Clients.findOne(clientId)
  if (client) sendMessage({ from: findSenderFor(client), to: clientId, type: 'text', content: message })
})

/** Returns the first day of a program or plan: today, tomorrow or the next Monday. */
function findFirstDay(startDate: string, today: string) {
  const daysToMonday = (8 - new Date(today).getUTCDay()) % 7 || 7
  if (startDate.startsWith('nextDay')) return daysAfter(today, 1)
  return startDate.startsWith('nextMonday') ? daysAfter(today, daysToMonday) : today
}

/** Returns the next date with this day of the month, which can be today. */
const findNextDateOfMonth = (today: string, date: number) => {
  const inThisMonth = monthsAfter(today, 0, date)
  return inThisMonth < today ? monthsAfter(today, 1, date) : inThisMonth
}

type AnyEffect = (clientId: string, automation: Automation, origin: Origin) => void

/**
 * Gives a client everything that the automations contain. Call it inside a transaction. For a plan or an add-on, pass
 * its `productId`, which is stored in the vouchers.
 */
export function runAutomations(
  clientId: string,
  automations: readonly Automation[] = [],
  { finishedTags = new Set(), ...origin }: Partial<Origin> = {},
) {
  for (const automation of automations)
    (effects[automation.type] as AnyEffect)(clientId, automation, { ...origin, finishedTags })
}

export const tagNamed = (professionalId: string, name: string) =>
  db.Tags.findOne({ professionalId, type: 'client', name })

/**
 * Returns functions by which `findNeededPermissions` looks up what a client gets with new tags. `presentTags`: the tags
 * that the client already has. `possibleTags`: other tags that the client may have. They matter for groups that require
 * several tags.
 */
const createTeamLookups = (
  owner: string,
  presentTags: readonly string[],
  possibleTags: readonly string[],
): Team => ({
  tagNamed: name => tagNamed(owner, name),
  programOf,
  openedBy(tags) {
    const isFor = { visibleAllClients: { $in: [...tags], $nin: [...presentTags] } }
    return {
      programs: groupsEnteredBy(owner, tags, presentTags, possibleTags).flatMap(comingPrograms),
      items: db.FilesForClients.count({ ...inLibrary(owner), ...isFor }) ? ['document'] : [],
    }
  },
})

/**
 * Checks the tags that the caller has chosen for clients, and returns their names. Throws if a tag was deleted, or if
 * it would give clients something that the caller may not give. Tags in `presentTags`, which the client already has,
 * are not checked. For `possibleTags`, see `createTeamLookups`.
 */
export function checkChosenTags(
  caller: Caller,
  chosen: readonly string[],
  presentTags: readonly string[] = [],
  possibleTags = presentTags,
) {
  const team = teamOf(caller)
  const names = [...new Set(chosen.map(normalTagName))].filter(Boolean)
  const tags = names.filter(name => !presentTags.includes(name))
  if (!tags.every(name => tagNamed(team, name))) refuse('tagDeleted')
  permittedAll(caller, findNeededPermissions({ tags }, createTeamLookups(team, presentTags, possibleTags)))
  return names
}

/** Returns the tags of a sign-up link, without those that the author of the link may not give to this client. */
export function findPermittedTags(
  author: Pick<Caller, 'role' | 'teamId'>,
  names: readonly string[],
  clientId: string,
) {
  const { tags: presentTags = [], subscriptionData } = db.Clients.findOne(clientId)!
  const team = createTeamLookups(subscriptionData.professionalId, presentTags, presentTags)
  const mayGive = (tags: readonly string[]) =>
    findNeededPermissions({ tags: tags.filter(name => !presentTags.includes(name)) }, team).every(
      permission => isPermitted(author, permission),
    )
  return names.reduce<string[]>((accepted, name) => {
    const withNext = [...accepted, name]
    return mayGive(withNext) ? withNext : accepted
  }, [])
}

function addTags(
  clientId: string,
  tagNames: readonly string[],
  overWrite: boolean,
  finishedTags: FinishedTags,
) {
  const client = db.Clients.findOne(clientId)
  if (!client) return
  const { tags: presentTags = [], subscriptionData } = client
  const tagOf = (name: string) => tagNamed(subscriptionData.professionalId, name)
  const names = [...new Set(tagNames.map(normalTagName))].filter(
    name => presentTags.includes(name) || tagOf(name),
  )
  // If all new tags were deleted, the client keeps the present tags, even with `overWrite`.
  if (tagNames.length && !names.length) return
  const newTags = names.filter(name => !presentTags.includes(name))
  changeClient(clientId, draft => (draft.tags = overWrite ? names : [...presentTags, ...newTags]))
  updateClientTagsOfProfessional(subscriptionData.professionalId)
  for (const name of newTags.filter(name => !finishedTags.has(name))) {
    finishedTags.add(name)
    runAutomations(clientId, tagOf(name)!.automations, { finishedTags })
  }
}

/**
 * Adds tags to a client, and runs the automations of the tags that are new for the client. With `overWrite`, the client
 * loses all other tags. Ignores deleted tags. Call it inside a transaction.
 */
export const giveTags = (clientId: string, tagNames: readonly string[], overWrite = false) =>
  addTags(clientId, tagNames, overWrite, new Set())
