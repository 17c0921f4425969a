import { alertMessage, showSuccess } from '@/kit/messages'

/** Some browsers let nobody write to the clipboard: there the text is shown, to be copied by hand. */
export const copyText = async (text: string, copied: string, byHand: string) => {
  try {
    await navigator.clipboard.writeText(text)
    showSuccess(copied, text)
  } catch {
    await alertMessage(byHand, text)
  }
}
