import { createOAuthFlow } from '@/core/oauth'
import { callQuietly } from '@/core/connection'
import { sessionKey } from '@/core/session'
import { settings } from '@/core/settings'
import { professional, user } from '@/core/whoAmI'
import { t } from '@/i18n'
import { showError, toast } from '@/kit/messages'

const cardAccount = createOAuthFlow(sessionKey<string>('stripeConnectState', { keep: 'account' }))

/** Opens the page of the card provider where the business creates its payment account. */
export const requestConnection = () => {
  const { state, returnAddress } = cardAccount.begin()
  const query = new URLSearchParams({
    redirect_uri: returnAddress,
    client_id: settings.stripe_client_id,
    'stripe_user[email]': user.value?.email ?? '',
    state,
  })
  location.assign(`${settings.stripeConnectURL}/express/oauth/authorize?${query}`)
}

/**
 * Stores the payment account that the user has just created. Call this function on every page to which the card
 * provider sends users back.
 */
export const finishConnection = () =>
  cardAccount.finish(
    code => callQuietly('expressAccountConnection', code).catch(showError),
    () =>
      professional.value?.paymentsData?.stripe_user_id ||
      toast(t('payments.general.CONNECTAGAIN'), { title: t('payments.general.NOTCONNECTED'), kind: 'error' }),
  )
