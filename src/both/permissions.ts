import type { Automation, AutomationType } from './contract/automations'
import type { CalEventType } from './contract/calEvents'
import type { Professional, Role } from './contract/core'
import type { GivenKind } from './itemKinds'

const BY_RANK: readonly Role[] = ['professional', 'client', 'collaborator']
/** Returns the highest of a user's roles. */
export const roleOf = (roles: readonly Role[] = []) => BY_RANK.find(role => roles.includes(role))

/** The permissions that a team's owner can grant to collaborators. These are the names of the stored settings. */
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

/**
 * The permissions that collaborators need to plan certain types of events. All other types need no special permission.
 */
export const PERMISSIONS_TO_PLAN: { readonly [T in CalEventType]?: Permission } = {
  liveSession: 'accessSessions',
  programForm: 'addForms',
  archiveClient: 'editUserInfo',
}

/** The permission that a collaborator needs to share a kind of library item with clients, or to stop sharing it. */
export const PERMISSIONS_TO_SHARE: { readonly [K in GivenKind]?: Permission } = {
  document: 'fileClient',
  form: 'addForms',
}

/**
 * The permission that a collaborator needs to give a client a tag with an automation of this type. The automation runs
 * when the client gets the tag.
 */
const PERMISSIONS_FOR_AUTOMATIONS: { readonly [T in AutomationType]?: Permission } = {
  autoForm: 'addForms',
  limitChat: 'editUserInfo',
  archiveClient: 'editUserInfo',
  initiatePlan: 'accessPlanAndProducts',
  sessionsBonus: 'accessPlanAndProducts',
}

/** An event that a collaborator plans on a calendar or in a program. */
interface PlannedEvent {
  readonly type: CalEventType
  readonly formId?: string
}
/** Everything that a collaborator is about to give to clients. */
interface Given {
  readonly plans?: readonly PlannedEvent[]
  /** The ids of programs. */
  readonly programs?: readonly string[]
  /** The names of tags. */
  readonly tags?: readonly string[]
}
/**
 * Functions with which `findNeededPermissions` looks up the data of a team. The page only has `tagNamed`, so the server
 * has to check the permissions again.
 */
export interface Team {
  readonly tagNamed?: (name: string) => { readonly automations?: readonly Automation[] } | undefined
  /** Returns the events of a program, and the id of the program that follows it. */
  readonly programOf?: (
    id: string,
  ) => { readonly plans: readonly PlannedEvent[]; readonly next?: string } | undefined
  /** Returns the programs of groups, and the kinds of library items, that clients get because of these tags. */
  readonly openedBy?: (tags: readonly string[]) => Given & { readonly items: readonly GivenKind[] }
}

/**
 * Returns all permissions that a collaborator needs to give something to clients. This includes the permissions for
 * automatic actions that follow, for example because a tag has an automation.
 */
export function findNeededPermissions({ plans = [], programs = [], tags = [] }: Given, team: Team = {}) {
  const needed = new Set<Permission | undefined>()
  const [knownPrograms, knownTags] = [new Set<string>(), new Set<string>()]
  const addPlan = ({ type, formId }: PlannedEvent) =>
    needed.add(PERMISSIONS_TO_PLAN[type]).add(formId ? 'addForms' : undefined)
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
      needed.add(PERMISSIONS_FOR_AUTOMATIONS[automation.type])
      if (automation.type === 'clientTags') automation.tags.forEach(addTag)
      if (automation.type === 'workoutProgram') addProgram(automation.programId)
    }
  }
  plans.forEach(addPlan)
  programs.forEach(addProgram)
  tags.forEach(addTag)
  const opened = team.openedBy?.([...knownTags])
  opened?.programs?.forEach(addProgram)
  for (const kind of opened?.items ?? []) needed.add(PERMISSIONS_TO_SHARE[kind])
  return [...needed].filter(permission => permission !== undefined)
}

/** Collaborators have these permissions unless the owner has switched them off. */
const GRANTED_BY_DEFAULT: readonly string[] = ['contentAccess', 'fileClient'] satisfies Permission[]

/** Whether the owner has granted a permission to the collaborators. */
export const isGranted = (setting: string, owner?: Professional) => {
  const stored = owner?.preferences?.colab?.[setting]
  // Some settings are stored as text.
  if (stored === false || stored === 'false') return false
  return GRANTED_BY_DEFAULT.includes(setting) || !!stored
}

/**
 * Whether a user has a permission. Owners have all permissions. Collaborators have the permissions that the owner has
 * granted.
 */
export const isAllowed = (permission: Permission, role?: Role, owner?: Professional) =>
  role === 'professional' || (role === 'collaborator' && isGranted(permission, owner))
