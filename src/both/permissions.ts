import type { Role } from './contract/core'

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

/** What the owner has settled for the collaborators. */
export type TeamSettings = { readonly [setting: string]: unknown }

/** Owners may do everything. Page and server both decide by this rule. */
export const isAllowed = (permission: Permission, role: Role | undefined, settings: TeamSettings = {}) =>
  role === 'professional' || (role === 'collaborator' && !!settings[permission])
