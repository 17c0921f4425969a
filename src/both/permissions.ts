import type { CalEventType } from './contract/calEvents'
import type { Professional, Role } from './contract/core'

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
