/**
 * Signs the user out, and opens the sign-in page. Menus call `signOut`. Pages that are also for visitors call
 * `signOutHere`, and stay open. `myLogoutFunc` runs after every sign-out, also if the server or another window has
 * signed the user out, and opens the sign-in page.
 */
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

/** The role of the user who signs out. It decides which sign-in page opens. */
export const rol = sessionKey<Role>('rol', { endsAtSignOut: false })

/**
 * The role of the last user on this device. Decides which sign-in page opens if the user was signed out by the server
 * or another window.
 */
const lastRole = sessionKey<Role>('last-role', { keep: 'device' })
watch(role, known => known && lastRole.set(known), { immediate: true })

/** Asks the user for confirmation if there are unsent entries in the outbox, because signing out deletes them. */
const confirmLosingEntries = async () => {
  const count = waiting.filter(item => !followsWaiting(item)).length
  if (!count) return true
  const answer = await confirm({
    title: t('frame.UNSENT', { count }),
    text: t('frame.UNSENTTEXT'),
    confirmLabel: t('frame.SIGNOUTANYWAY'),
  })
  return answer === 'confirmed'
}

/** Lets the page ask the user about unsaved input, as before a navigation to another page. */
const confirmLeavingPage = async () => {
  let mayLeave = false
  // The navigation below only makes the page ask the user. This guard runs if the user agrees to leave. It cancels the
  // navigation, because `myLogoutFunc` opens the sign-in page after the sign-out.
  const removeGuard = router.beforeEach(() => {
    mayLeave = true
    return false
  })
  await router.push({ name: 'loginClientsTralo', force: true }).finally(removeGuard)
  return mayLeave
}

const end = async () => {
  for (const item of [...waiting]) item.takeBack()
  await accounts.signOut()
}

export const signOut = async () => {
  if (!(await confirmLosingEntries()) || !(await confirmLeavingPage())) return
  if (role.value) rol.set(role.value)
  await end()
}

/**
 * Signs the user out without opening another page. For pages that are also for visitors. Returns false if the user has
 * decided to stay signed in.
 */
export const signOutHere = async () => {
  if (!(await confirmLosingEntries())) return false
  rol.clear()
  await end()
  return true
}

/** The sign-in page of a role. A business with its own domain has one page for all roles. */
export const signInPageOf = (role: Role) => {
  const hasOwnDomain = !!settings.customDomainSubdomain && subdomain.value === settings.customDomainSubdomain
  return role === 'client' || hasOwnDomain ? 'loginClientsTralo' : 'loginTralo'
}

/** The sign-in page for a user who wants to open this route. */
export const signInPageFor = ({ meta: { audience } }: Pick<RouteLocationNormalized, 'meta'>) => {
  if (audience === 'team' || audience === 'owner') return signInPageOf('professional')
  return signInPageOf((audience !== 'client' && lastRole.value) || 'client')
}

/**
 * Opens the sign-in page after every sign-out. `forcedOutUserId` is the user's id if the server or another window has
 * signed the user out. After the next sign-in, this user returns to the page that was open at the sign-out.
 */
export const myLogoutFunc = async (forcedOutUserId?: string) => {
  // After `nextTick`, the screen is unmounted, and can no longer ask whether the user wants to leave it.
  await nextTick()
  if (!forcedOutUserId && rol.value) return void go(signInPageOf(rol.value))
  const { name, path, query, hash, meta } = router.currentRoute.value
  // Without a `name`, the first page is still opening. In this case, `guardRoutes` opens the sign-in page.
  if (!name || isOpenToVisitors({ meta })) return
  void router.replace({ path, query, hash, force: true, state: { isOf: forcedOutUserId } })
}
