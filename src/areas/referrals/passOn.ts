import { isApple, phoneApp } from '@/core/phoneApp'
import { t } from '@/i18n'
import { alertMessage, showSuccess } from '@/kit/messages'

/** The web view of that app knows these facilities, but does nothing. */
const isAndroidApp = phoneApp.isPresent && !isApple()

/** For where nobody may write to the clipboard directly. */
const copySelected = (text: string) => {
  const input = Object.assign(document.createElement('input'), { value: text })
  document.body.append(input)
  input.select()
  const isCopied = document.execCommand('copy')
  input.remove()
  return isCopied
}

const copyText = async (text: string) => {
  if (isAndroidApp || !navigator.clipboard) return copySelected(text)
  return navigator.clipboard.writeText(text).then(
    () => true,
    () => copySelected(text),
  )
}

export const copy = async (kind: 'LINK' | 'CODE', text: string) => {
  if (!text) return
  if (await copyText(text)) showSuccess(t('referrals.COPYDIRECTION', { type: t(`referrals.${kind}`) }))
  else await alertMessage(t('payments.plans.COPYBYHAND'), text)
}

export const share = async (link: string) => {
  if (!link) return
  if (isAndroidApp || !navigator.share) return copy('LINK', link)
  try {
    await navigator.share({ url: link, text: t('referrals.SHARETEXT') })
  } catch {
    // The web view of the other app opens the sheet a second time only on a fresh page.
    if (phoneApp.isPresent) location.reload()
  }
}
