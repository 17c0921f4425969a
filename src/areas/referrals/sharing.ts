import { copyText } from '@/kit/actions/copyText'
import { isApple, phoneApp } from '@/core/phoneApp'
import { t } from '@/i18n'

export const copy = async (kind: 'LINK' | 'CODE', text: string) => {
  if (!text) return
  const copied = t('referrals.COPYDIRECTION', { type: t(`referrals.${kind}`) })
  await copyText(text, copied, t('referrals.COPYBYHAND'))
}

export const share = async (link: string) => {
  if (!link) return
  const isAndroidApp = phoneApp.isPresent && !isApple()
  if (isAndroidApp || !navigator.share) return copy('LINK', link)
  try {
    await navigator.share({ url: link, text: t('referrals.SHARETEXT') })
  } catch {
    // In the phone app, the share dialog only opens again after the page is reloaded.
    if (phoneApp.isPresent) location.reload()
  }
}
