import { computed, ref } from 'vue'
import { alertMessage, reasonOf } from '@/kit/messages'
import { go, router, type RouteName } from '@/core/routing'
import { accounts } from '@/core/connection'
import { isRole } from '@/core/whoAmI'
import { t } from '@/i18n'

type SubmittedForm = 'signIn' | 'signUp'

const HOME_OF_TEAM: Record<SubmittedForm, RouteName> = {
  signIn: 'dashboardProfessional',
  signUp: 'editProfileProfessional',
}

const homeAfter = (state: SubmittedForm): RouteName | undefined => {
  if (isRole('professional,collaborator')) return HOME_OF_TEAM[state]
  return isRole('client') ? 'dashboardClient' : undefined
}

/**
 * Returns the page that the user wanted to open before signing in, from the query parameter `next`. If a user was
 * signed out automatically, `isOf` is the id of this user. Other users do not return to that page.
 */
const wantedPage = () => {
  const { isOf } = (history.state ?? {}) as { isOf?: string }
  if (isOf && isOf !== accounts.userId.value) return undefined
  const { next } = router.currentRoute.value.query
  if (typeof next !== 'string' || !/^\/[^/]/.test(next)) return undefined
  return router.resolve(next).name === 'notFound' ? undefined : next
}

/**
 * Opens the page that the user wanted before signing in, or the home page of the role. Replaces the sign-in page in the
 * browser's history, so that "back" does not return to it.
 */
export const openWantedPage = async (state: SubmittedForm) => {
  const home = homeAfter(state)
  if (home) await router.replace((state === 'signIn' && wantedPage()) || { name: home })
}

/** Opens the next page after a form was submitted. Does nothing if there was an error. */
export const mySubmitFunc = async (error: unknown, state: SubmittedForm) => {
  if (error) return
  await openWantedPage(state)
}

/**
 * Signs in after an account was created or its password was changed. If signing in fails, shows the success message
 * `done` with the error, and opens the sign-in page. Returns whether the user is signed in.
 */
export const signInWithNewPassword = async (
  email: string,
  password: string,
  { done = t('clients.clientside.swal.ACCOUNTCREATED'), signInPage = 'loginTralo' as RouteName } = {},
) => {
  try {
    await accounts.signIn(email, password)
    return true
  } catch (error) {
    await alertMessage(done, reasonOf(error))
    await go(signInPage)
    return false
  }
}

/** True from the submission of the sign-in form until the next page is open. */
const isSigningIn = ref(false)
/** Whether to show the sign-in form. It stays visible until the next page is open. */
export const formIsShown = computed(() => !accounts.userId.value || isSigningIn.value)

/** Signs in. Returns the error, or undefined on success. */
export const submitSignIn = async (email: string, password: string) => {
  isSigningIn.value = true
  try {
    const error: unknown = await accounts.signIn(email, password).catch(reason => reason)
    await mySubmitFunc(error, 'signIn')
    return error
  } finally {
    isSigningIn.value = false
  }
}
