import { computed } from 'vue'
import { createOAuthFlow } from '@/core/oauth'
import { call } from '@/core/connection'
import { sessionKey } from '@/core/session'
import { settings } from '@/core/settings'
import { professional } from '@/core/whoAmI'
import { t } from '@/i18n'
import { askAndDo, confirm, showError, showSuccess } from '@/kit/messages'

const account = createOAuthFlow(sessionKey<string>('zoomConnectState', { keep: 'account' }))

export const isConnected = computed(() => !!professional.value?.zoomData?.hasRefreshToken)

/**
 * Opens the site of the meeting service after a confirmation. There, the user permits this application to use the
 * account.
 */
export async function connectMeetings() {
  if (isConnected.value) return
  const answer = await confirm({
    title: t('library.activity.videosessions.REDIRECT'),
    text: t('library.activity.videosessions.GOTOZOOM'),
    icon: 'info',
    confirmLabel: t('settings.meetings.TOZOOM'),
    harmless: true,
  })
  if (answer !== 'confirmed') return
  const { state, returnAddress } = account.begin()
  const query = new URLSearchParams({
    response_type: 'code',
    client_id: settings.zoomClientId,
    redirect_uri: settings.zoomRedirectURL || returnAddress,
    state,
  })
  location.assign(`${settings.zoomConnectURL}/oauth/authorize?${query}`)
}

/**
 * Connects the account after the meeting service has sent the user back to this page. Then calls `showAccount`, which
 * scrolls to the account.
 */
export const finishConnection = (showAccount: () => void) =>
  account.finish(async code => {
    try {
      await call('connectZoomAccount', code)
    } catch (refusal) {
      return showError(refusal)
    }
    showAccount()
    return showSuccess(t('profactivate.PERFECT'), t('settings.meetings.DONE'))
  })

export const disconnectMeetings = () =>
  askAndDo({
    about: 'Zoom',
    text: t('settings.meetings.DISCONNECTTEXT'),
    confirmLabel: t('settings.meetings.DISCONNECT'),
    action: () => call('disconnectZoomAccount'),
    success: { title: t('profactivate.PERFECT'), text: t('settings.meetings.DISCONNECTED') },
  })
