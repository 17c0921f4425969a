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

interface Givable {
  tagNamed: (name: string) => { readonly automations?: readonly Automation[] } | undefined
  /** What a program plans. Pages don't have it at hand: there the server has the last word. */
  plannedBy?: (programId: string) => readonly CalEventType[]
}
/** A tag comes with all that it gives, further tags included: to give it takes the permission for each of these. */
export function neededForTag(name: string, { tagNamed, plannedBy = () => [] }: Givable) {
  const [needed, known] = [new Set<Permission>(), new Set<string>()]
  const add = (permission?: Permission) => permission && needed.add(permission)
  const visit = (tag: string) => {
    if (known.has(tag)) return
    known.add(tag)
    for (const automation of tagNamed(tag)?.automations ?? []) {
      add(TO_GIVE[automation.type])
      if (automation.type === 'clientTags') automation.tags.forEach(visit)
      if (automation.type === 'workoutProgram')
        for (const type of plannedBy(automation.programId)) add(TO_PLAN[type])
    }
  }
  visit(name)
  return [...needed]
}

/** Everybody in a team had these before an owner could take them away. */
const UNLESS_REFUSED: readonly string[] = ['contentAccess', 'fileClient'] satisfies Permission[]

/** What an owner's settings say of the collaborators. */
export const isGranted = (setting: string, owner?: Professional) => {
  const stored = owner?.preferences?.colab?.[setting]
  return UNLESS_REFUSED.includes(setting) ? stored !== false : !!stored
}

/** Owners may do everything, collaborators what the team's owner has settled. Page and server decide by this. */
export const isAllowed = (permission: Permission, role?: Role, owner?: Professional) =>
  role === 'professional' || (role === 'collaborator' && isGranted(permission, owner))
