import { alertMessage, showSuccess } from '@/kit/messages'
import { isApple, phoneApp } from '@/core/phoneApp'

/** Copies the text in browsers that do not allow pages to write to the clipboard directly. */
const copySelected = (text: string) => {
  const input = Object.assign(document.createElement('textarea'), { value: text })
  document.body.append(input)
  input.select()
  const isCopied = document.execCommand('copy')
  input.remove()
  return isCopied
}

const tryToCopy = async (text: string) => {
  // In the Android app, `writeText` succeeds but copies nothing.
  if (!navigator.clipboard || (phoneApp.isPresent && !isApple())) return copySelected(text)
  return navigator.clipboard.writeText(text).then(
    () => true,
    () => copySelected(text),
  )
}

/** In characters. Longer texts are not repeated in the success message, because the message would cover the page. */
const MOST_SHOWN = 200

/**
 * Copies a text to the clipboard and shows the message `copied`. If the browser does not allow copying, shows the text
 * in a dialog with the title `byHand`, so that the user can copy it.
 */
export const copyText = async (text: string, copied: string, byHand: string) => {
  if (await tryToCopy(text)) showSuccess(copied, text.length > MOST_SHOWN ? undefined : text)
  else await alertMessage(byHand, text)
}
