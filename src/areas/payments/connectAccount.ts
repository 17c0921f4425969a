import { watch } from 'vue'
import { randomId } from '@/both/ids'
import { settings } from '@/core/settings'
import { callQuietly } from '@/core/connection'
import { router } from '@/core/routing'
import { sessionKey } from '@/core/session'
import { professional, user } from '@/core/whoAmI'
import { alertRefusal } from '@/kit/messages'

/** Tells the answer to our own request from any other; made anew for each attempt. */
const stripeConnectState = sessionKey<string>('stripeConnectState', { keep: 'account' })

/** What the card provider adds to the address when it sends somebody back. */
const ANSWER = ['code', 'state', 'error', 'error_description', 'scope']

const withoutAnswer = (address: string) => {
  const url = new URL(address)
  for (const name of ANSWER) url.searchParams.delete(name)
  return url.href
}

/** Leaves for the card provider, where the business opens its account. */
export const requestConnection = () => {
  const state = randomId() + randomId()
  stripeConnectState.set(state)
  const query = new URLSearchParams({
    redirect_uri: withoutAnswer(location.href),
    client_id: settings.stripe_client_id,
    'stripe_user[email]': user.value?.email ?? '',
    state,
  })
  location.assign(`${settings.stripeConnectURL}/express/oauth/authorize?${query}`)
}

/** Takes the provider's answer out of the address, so that a reload or a second attempt does not meet it again. */
const takeAnswer = () => {
  const { code, state } = router.currentRoute.value.query
  if (!code && !state) return undefined
  const kept = stripeConnectState.value
  stripeConnectState.clear()
  const { pathname, search, hash } = new URL(withoutAnswer(location.href))
  void router.replace(pathname + search + hash)
  return kept && state === kept && typeof code === 'string' ? code : undefined
}

/** For the screens that the card provider sends people back to. */
export const finishConnection = () =>
  watch(
    () => !!professional.value,
    async isKnown => {
      const code = isKnown && takeAnswer()
      if (code) await callQuietly('expressAccountConnection', code).catch(alertRefusal)
    },
    { immediate: true },
  )
