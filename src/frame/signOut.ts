import { nextTick } from 'vue'
import type { Role } from '@/both/contract/core'
import { subdomain } from '@/core/branding/tenant'
import { go, isOpenToVisitors, router } from '@/core/routing'
import { accounts } from '@/core/connection'
import { followsWaiting, waiting } from '@/core/outbox/waiting'
import { sessionKey } from '@/core/session'
import { settings } from '@/core/settings'
import { role } from '@/core/whoAmI'
import { t } from '@/i18n'
import { confirm } from '@/kit/messages'

/** The role of whoever signs out: it names the sign-in page that opens then. */
export const rol = sessionKey<Role>('rol', { endsAtSignOut: false })

/** What was sent and waits for a line would be lost: whoever signs out may stay until it has left. */
const mayLoseWaiting = async () => {
  const count = waiting.filter(item => !followsWaiting(item)).length
  if (!count) return true
  const answer = await confirm({
    title: t('frame.UNSENT', { count }),
    text: t('frame.UNSENTTEXT'),
    confirmLabel: t('frame.SIGNOUTANYWAY'),
  })
  return answer === 'confirmed'
}

export const signOut = async () => {
  if (!(await mayLoseWaiting())) return
  for (const item of [...waiting]) item.takeBack()
  if (role.value) rol.set(role.value)
  await accounts.signOut()
}

/** Where people of a role sign in; the one business with an own domain has a single page for all. */
export const signInPageOf = (role: Role) => {
  const hasOwnDomain = !!settings.customDomainSubdomain && subdomain.value === settings.customDomainSubdomain
  return role === 'client' || hasOwnDomain ? 'loginClientsTralo' : 'loginTralo'
}

/** After every sign-out, also one that another window began. */
export const myLogoutFunc = async () => {
  // The screen has ended by then, and asks nobody whether it may be left.
  await nextTick()
  if (rol.value) void go(signInPageOf(rol.value))
  // Another window has signed out: a page that needs an account is left, a public one stays.
  else if (!isOpenToVisitors(router.currentRoute.value)) void router.push('/')
}
