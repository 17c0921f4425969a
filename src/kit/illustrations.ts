import boxLight from '/illustrations/empty/box-light.svg?url&inline'
import chat from '/illustrations/empty/chat.svg?url&inline'
import notes from '/illustrations/empty/notes.svg?url&inline'
import attention from '/illustrations/support/attention.svg?url&inline'
import error from '/illustrations/support/error.svg?url&inline'
import info from '/illustrations/support/info.svg?url&inline'
import success from '/illustrations/support/success.svg?url&inline'
import warning from '/illustrations/support/warning.svg?url&inline'

/** Pictures that are bundled with the code, because alerts and empty states are also shown while offline. */
const bundled: Record<string, string> = {
  'empty/box-light': boxLight,
  'empty/chat': chat,
  'empty/notes': notes,
  'support/attention': attention,
  'support/error': error,
  'support/info': info,
  'support/success': success,
  'support/warning': warning,
}

/** Returns the address of an illustration by its group and name, such as "misc/planning". */
export const illustrationUrl = (name: string) => bundled[name] ?? `/illustrations/${name}.svg`
