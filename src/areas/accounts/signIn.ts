import { computed, ref } from 'vue'
import { alertMessage, reasonOf } from '@/kit/messages'
import { go, router, type RouteName } from '@/core/routing'
import { accounts } from '@/core/connection'
import { isRole } from '@/core/whoAmI'
import { t } from '@/i18n'

/** What the sign-in form was sent for; it has other states, in which nobody arrives. */
type FormState = 'signIn' | 'signUp'

const HOME_OF_TEAM: Record<FormState, RouteName> = {
  signIn: 'dashboardProfessional',
  signUp: 'editProfileProfessional',
}

const homeAfter = (state: FormState): RouteName | undefined => {
  if (isRole('professional,collaborator')) return HOME_OF_TEAM[state]
  return isRole('client') ? 'dashboardClient' : undefined
}

/** The page that somebody wanted to open before signing in, or was thrown out of: that is nobody else's. */
const wantedPage = () => {
  const { isOf } = (history.state ?? {}) as { isOf?: string }
  if (isOf && isOf !== accounts.userId.value) return undefined
  const { next } = router.currentRoute.value.query
  if (typeof next !== 'string' || !/^\/[^/]/.test(next)) return undefined
  return router.resolve(next).name === 'notFound' ? undefined : next
}

/** The page that somebody wanted before signing in, or the home of their role. Its "back" never leads here again. */
export const openWantedPage = async (state: FormState) => {
  const home = homeAfter(state)
  if (home) await router.replace((state === 'signIn' && wantedPage()) || { name: home })
}

/** After every submission of the sign-in form. */
export const mySubmitFunc = async (error: unknown, state: FormState) => {
  if (error) return
  await openWantedPage(state)
}

/** Whoever has just chosen a password and cannot be signed in now does it by hand: the password holds. */
export const enterWithNewPassword = async (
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

/** Somebody has signed in and is on the way to their home. */
const arriving = ref(false)
/** Until the next page is there, so that the form does not vanish under the reader's eyes. */
export const formIsShown = computed(() => !accounts.userId.value || arriving.value)

/** Gives the reason when it did not succeed. */
export const submitSignIn = async (email: string, password: string) => {
  arriving.value = true
  try {
    const error: unknown = await accounts.signIn(email, password).catch(reason => reason)
    await mySubmitFunc(error, 'signIn')
    return error
  } finally {
    arriving.value = false
  }
}
