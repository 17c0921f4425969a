import type { Automation, AutomationType } from './contract/automations'
import type { CalEventType } from './contract/calEvents'
import type { Professional, Role } from './contract/core'
import type { GivenKind } from './itemKinds'

const BY_RANK: readonly Role[] = ['professional', 'client', 'collaborator']
/** As whom somebody acts who has several roles. */
export const roleOf = (roles: readonly Role[] = []) => BY_RANK.find(role => roles.includes(role))

/** What the team's owner may allow the collaborators, by the names of the stored settings. */
export const PERMISSIONS = [
  'user_info',
  'contentAccess',
  'editUserInfo',
  'addForms',
  'accessSessions',
  'accessPlanAndProducts',
  'fileClient',
  'calendarCols',
  'addNewClientsCol',
] as const
export type Permission = (typeof PERMISSIONS)[number]

/** What it takes to plan something that comes true by itself: the same as to do it at once. */
export const TO_PLAN: { readonly [T in CalEventType]?: Permission } = {
  liveSession: 'accessSessions',
  programForm: 'addForms',
  archiveClient: 'editUserInfo',
}

/** What it takes to give an item of the library to clients, and to take it away. */
export const TO_SHARE: { readonly [K in GivenKind]?: Permission } = {
  document: 'fileClient',
  form: 'addForms',
}

/** The same for what a tag gives to whoever gets it. */
const TO_GIVE: { readonly [T in AutomationType]?: Permission } = {
  autoForm: 'addForms',
  limitChat: 'editUserInfo',
  archiveClient: 'editUserInfo',
  initiatePlan: 'accessPlanAndProducts',
  sessionsBonus: 'accessPlanAndProducts',
}

/** What stands on a calendar, or on a day of a program, and comes true by itself. */
interface Plan {
  readonly type: CalEventType
  readonly formId?: string
}
interface Given {
  readonly plans?: readonly Plan[]
  /** By their ids. */
  readonly programs?: readonly string[]
  /** By their names. */
  readonly tags?: readonly string[]
}
/** What is known of a team. Pages have its tags alone at hand: for all else the server has the last word. */
export interface Team {
  readonly tagNamed?: (name: string) => { readonly automations?: readonly Automation[] } | undefined
  /** What a program plans, and which one follows it. */
  readonly programOf?: (id: string) => { readonly plans: readonly Plan[]; readonly next?: string } | undefined
  /** What is for those who carry the tags. */
  readonly openedBy?: (tags: readonly string[]) => Given & { readonly items: readonly GivenKind[] }
}

/** What somebody gives comes with all that follows from it, however many steps away: it takes the permission for each. */
export function neededFor({ plans = [], programs = [], tags = [] }: Given, team: Team = {}) {
  const needed = new Set<Permission | undefined>()
  const [knownPrograms, knownTags] = [new Set<string>(), new Set<string>()]
  const addPlan = ({ type, formId }: Plan) => needed.add(TO_PLAN[type]).add(formId ? 'addForms' : undefined)
  const addProgram = (id: string) => {
    if (knownPrograms.has(id)) return
    knownPrograms.add(id)
    const { plans = [], next } = team.programOf?.(id) ?? {}
    plans.forEach(addPlan)
    if (next) addProgram(next)
  }
  const addTag = (name: string) => {
    if (knownTags.has(name)) return
    knownTags.add(name)
    for (const automation of team.tagNamed?.(name)?.automations ?? []) {
      needed.add(TO_GIVE[automation.type])
      if (automation.type === 'clientTags') automation.tags.forEach(addTag)
      if (automation.type === 'workoutProgram') addProgram(automation.programId)
    }
  }
  plans.forEach(addPlan)
  programs.forEach(addProgram)
  tags.forEach(addTag)
  const opened = team.openedBy?.([...knownTags])
  opened?.programs?.forEach(addProgram)
  for (const kind of opened?.items ?? []) needed.add(TO_SHARE[kind])
  return [...needed].filter(permission => permission !== undefined)
}

/** Everybody in a team had these before an owner could take them away. */
const UNLESS_REFUSED: readonly string[] = ['contentAccess', 'fileClient'] satisfies Permission[]

/** What an owner's settings say of the collaborators. */
export const isGranted = (setting: string, owner?: Professional) => {
  const stored = owner?.preferences?.colab?.[setting]
  // Some were stored as the text of the choice.
  if (stored === false || stored === 'false') return false
  return UNLESS_REFUSED.includes(setting) || !!stored
}

/** Owners may do everything, collaborators what the team's owner has settled. Page and server decide by this. */
export const isAllowed = (permission: Permission, role?: Role, owner?: Professional) =>
  role === 'professional' || (role === 'collaborator' && isGranted(permission, owner))
