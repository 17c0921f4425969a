import { alertMessage, showSuccess } from '@/kit/messages'
import { isApple, phoneApp } from '@/core/phoneApp'

/** For where nobody may write to the clipboard directly. */
const copySelected = (text: string) => {
  const input = Object.assign(document.createElement('textarea'), { value: text })
  document.body.append(input)
  input.select()
  const isCopied = document.execCommand('copy')
  input.remove()
  return isCopied
}

const isCopied = async (text: string) => {
  // The web view of the Android app knows the clipboard, but does not fill it.
  if (!navigator.clipboard || (phoneApp.isPresent && !isApple())) return copySelected(text)
  return navigator.clipboard.writeText(text).then(
    () => true,
    () => copySelected(text),
  )
}

/** More than that was read where it stands, and would cover the page. */
const MOST_SHOWN = 200

/** Some browsers let nobody write to the clipboard: there the text is shown, to be copied by hand. */
export const copyText = async (text: string, copied: string, byHand: string) => {
  if (await isCopied(text)) showSuccess(copied, text.length > MOST_SHOWN ? undefined : text)
  else await alertMessage(byHand, text)
}
