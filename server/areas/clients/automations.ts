import type { Automation, AutomationOf, AutomationType } from '@/both/contract/automations'
import type { Client } from '@/both/contract/clients'
import { normalTagName } from '@/both/storedWords'
import { now } from '../../clock'
import { refuse } from '../../connection/refuse'
import { presentMembers } from '../../connection/rights'
import { schedule } from '../../dueWork'
import { db } from '../../store/store'
import { dayIn, zoneOf } from '../../timeZones'
import { sendMessage } from '../chat'
import { inLibrary } from '../library'
import { giveNutrition } from '../nutrition'
import { giveProgram } from '../programs'
import { noteAutomationsLeft } from '../sharing'
import { sendForm } from '../forms'
import { updateClientTagsOfProfessional } from './usedTags'

/** The tags whose automations have run already: tags that give each other must come to an end. */
type Given = Set<string>
type Effects = {
  [T in AutomationType]?: (clientId: string, automation: AutomationOf<T>, given: Given) => void
}

const changeClient = (id: string, edit: (client: Client) => void) => db.Clients.change(id, edit)

const teamOfClient = (clientId: string) =>
  presentMembers(db.Clients.findOne(clientId)!.subscriptionData.professionalId)

/** Adds to those who look after a client already. */
export const assignMembers = (clientId: string, memberIds: readonly string[]) =>
  changeClient(clientId, ({ subscriptionData }) => {
    subscriptionData.collaboratorId = [...new Set([...(subscriptionData.collaboratorId ?? []), ...memberIds])]
  })

/** A type without an effect here is left to the professional, who finds a note of it with the client. */
const effects: Effects = {
  iniChat: (clientId, { message }) => {
    const from = db.Clients.findOne(clientId)!.subscriptionData.professionalId
    sendMessage({ from, to: clientId, type: 'text', content: message })
  },
  clientTags: (clientId, { tags, overWriteTags }, given) => give(clientId, tags, !!overWriteTags, given),
  collaborator: (clientId, { collaboratorId }) => {
    const team = teamOfClient(clientId)
    assignMembers(
      clientId,
      collaboratorId.filter(id => team.includes(id)),
    )
  },
  autoForm: (clientId, { formId }) => {
    const { professionalId } = db.Clients.findOne(clientId)!.subscriptionData
    for (const form of db.Forms.find({ ...inLibrary(professionalId), _id: { $in: formId } })) {
      sendForm(clientId, form)
    }
  },
  workoutProgram(clientId, { programId, startDate }) {
    const { userId, subscriptionData } = db.Clients.findOne(clientId)!
    const by = subscriptionData.professionalId
    const program = db.Programs.findOne({ ...inLibrary(by, true), _id: programId })
    if (program) giveProgram({ program, clientId, by, start: startOf(startDate, dayIn(zoneOf(userId))) })
  },
  groupNutrition: (clientId, { groupId }) => giveNutrition(clientId, groupId),
  limitChat: (clientId, { numLimitChat }) =>
    changeClient(clientId, ({ subscriptionData }) => {
      const limit = Math.max(-1, Math.trunc(Number(numLimitChat)) || 0)
      subscriptionData.configChat = { numLimitChat: limit, msgPendingSend: limit }
    }),
  archiveClient: (clientId, { days }) => {
    const at = now()
    at.setDate(at.getDate() + Number(days))
    schedule({ kind: 'archiveClient', key: clientId, at, payload: clientId })
  },
  clientServices: (clientId, { services }) =>
    changeClient(clientId, ({ personalData }) => (personalData.services = services)),
}

/** On the day itself, on the next one, or on the next Monday. */
function startOf(startDate: string, today: string) {
  const day = new Date(`${today}T12:00Z`)
  const toMonday = (8 - day.getUTCDay()) % 7 || 7
  const days = { nextDayP: 1, nextMondayP: toMonday }[startDate] ?? 0
  day.setUTCDate(day.getUTCDate() + days)
  return day.toISOString().slice(0, 10)
}

type AnyEffect = (clientId: string, automation: Automation, given: Given) => void

/** `origin` is the name of what carries the automations. Belongs into a transaction. */
export function runAutomations(
  clientId: string,
  automations: readonly Automation[],
  origin: string,
  given: Given = new Set(),
) {
  const left = automations.filter(automation => {
    const effect = effects[automation.type] as AnyEffect | undefined
    effect?.(clientId, automation, given)
    return !effect
  })
  if (left.length) noteAutomationsLeft(clientId, left, origin)
}

export const tagNamed = (professionalId: string, name: string) =>
  db.Tags.findOne({ professionalId, type: 'client', name })

/** The names of tags as they were chosen; refuses one that was deleted meanwhile, unless it is carried already. */
export function chosenTags(
  professionalId: string,
  typed: readonly string[],
  carried: readonly string[] = [],
) {
  const names = [...new Set(typed.map(normalTagName))].filter(Boolean)
  const areKept = names.every(name => carried.includes(name) || tagNamed(professionalId, name))
  return areKept ? names : refuse('tagDeleted', 'Has elegido una etiqueta que ya no existe.')
}

function give(clientId: string, tagNames: readonly string[], overWrite: boolean, given: Given) {
  const client = db.Clients.findOne(clientId)
  if (!client) return
  const { tags: held = [], subscriptionData } = client
  const tagOf = (name: string) => tagNamed(subscriptionData.professionalId, name)
  const names = [...new Set(tagNames.map(normalTagName))].filter(name => held.includes(name) || tagOf(name))
  const gained = names.filter(name => !held.includes(name))
  changeClient(clientId, draft => (draft.tags = overWrite ? names : [...held, ...gained]))
  updateClientTagsOfProfessional(subscriptionData.professionalId)
  for (const name of gained.filter(name => !given.has(name))) {
    given.add(name)
    runAutomations(clientId, tagOf(name)!.automations, name, given)
  }
}

/**
 * Adds tags to a client, or with `overWrite` puts them in the place of those that are there, and runs the
 * automations of every tag that the client did not have before. What is no tag any more is left out. Belongs into
 * a transaction.
 */
export const giveTags = (clientId: string, tagNames: readonly string[], overWrite = false) =>
  give(clientId, tagNames, overWrite, new Set())
