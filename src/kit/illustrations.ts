import boxLight from '/illustrations/empty/box-light.svg?url&inline'
import chat from '/illustrations/empty/chat.svg?url&inline'
import notes from '/illustrations/empty/notes.svg?url&inline'
import attention from '/illustrations/support/attention.svg?url&inline'
import error from '/illustrations/support/error.svg?url&inline'
import info from '/illustrations/support/info.svg?url&inline'
import success from '/illustrations/support/success.svg?url&inline'
import warning from '/illustrations/support/warning.svg?url&inline'

/** Alerts and empty states may appear just when the line is gone: their pictures come with the code. */
const atHand: Record<string, string> = {
  'empty/box-light': boxLight,
  'empty/chat': chat,
  'empty/notes': notes,
  'support/attention': attention,
  'support/error': error,
  'support/info': info,
  'support/success': success,
  'support/warning': warning,
}

/** The address of a picture by its group and name. */
export const pictureOf = (name: string) => atHand[name] ?? `/illustrations/${name}.svg`
