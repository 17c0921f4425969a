import type { Role } from '@/both/contract/core'
import { subdomain } from '@/core/branding/tenant'
import { go, isOpenToVisitors, router } from '@/core/routing'
import { accounts } from '@/core/connection'
import { sessionKey } from '@/core/session'
import { settings } from '@/core/settings'
import { role } from '@/core/whoAmI'

/** The role of whoever signs out: it names the sign-in page that opens then. */
export const rol = sessionKey<Role>('rol', { endsAtSignOut: false })

export const signOut = async () => {
  if (role.value) rol.set(role.value)
  await accounts.signOut()
}

/** Where people of a role sign in; the one business with an own domain has a single page for all. */
export const signInPageOf = (role: Role) => {
  const hasOwnDomain = !!settings.customDomainSubdomain && subdomain.value === settings.customDomainSubdomain
  return role === 'client' || hasOwnDomain ? 'loginClientsTralo' : 'loginTralo'
}

/** After every sign-out, also one that another window began. */
export const myLogoutFunc = () => {
  if (rol.value) void go(signInPageOf(rol.value))
  // Another window has signed out: a page that needs an account is left, a public one stays.
  else if (!isOpenToVisitors(router.currentRoute.value)) void router.push('/')
}
