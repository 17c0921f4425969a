import { nextTick, watch } from 'vue'
import type { RouteLocationNormalized } from 'vue-router'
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

/** Of whoever was signed in here last, for those who are thrown out. */
const lastRole = sessionKey<Role>('last-role', { keep: 'device' })
watch(role, known => known && lastRole.set(known), { immediate: true })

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

/** Signing out leaves the page: what every other way of leaving asks is asked here as well. */
const mayLeavePage = async () => {
  let isLeft = false
  // Comes after all who ask, and stays: the page ends with the account.
  const forget = router.beforeEach(() => {
    isLeft = true
    return false
  })
  await router.push({ name: 'loginClientsTralo', force: true }).finally(forget)
  return isLeft
}

const end = async () => {
  for (const item of [...waiting]) item.takeBack()
  await accounts.signOut()
}

export const signOut = async () => {
  if (!(await mayLoseWaiting()) || !(await mayLeavePage())) return
  if (role.value) rol.set(role.value)
  await end()
}

/** For pages that visitors go on with. Tells whether nobody is signed in any more. */
export const signOutHere = async () => {
  if (!(await mayLoseWaiting())) return false
  rol.clear()
  await end()
  return true
}

/** Where people of a role sign in; the one business with an own domain has a single page for all. */
export const signInPageOf = (role: Role) => {
  const hasOwnDomain = !!settings.customDomainSubdomain && subdomain.value === settings.customDomainSubdomain
  return role === 'client' || hasOwnDomain ? 'loginClientsTralo' : 'loginTralo'
}

/** Where somebody signs in who wants this page. */
export const signInPageFor = ({ meta: { audience } }: Pick<RouteLocationNormalized, 'meta'>) => {
  if (audience === 'team' || audience === 'owner') return signInPageOf('professional')
  return signInPageOf((audience !== 'client' && lastRole.value) || 'client')
}

/** After every sign-out. Who was thrown out signs in at the own door, and is then back on the same page. */
export const myLogoutFunc = async (thrownOut?: string) => {
  // The screen has ended by then, and asks nobody whether it may be left.
  await nextTick()
  if (!thrownOut && rol.value) return void go(signInPageOf(rol.value))
  const { name, path, query, hash, meta } = router.currentRoute.value
  // A page that is only about to open is led there already.
  if (!name || isOpenToVisitors({ meta })) return
  void router.replace({ path, query, hash, force: true, state: { isOf: thrownOut } })
}
