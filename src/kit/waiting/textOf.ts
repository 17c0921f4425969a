import type { Waiting } from '@/core/outbox/waiting'

/** Returns the text of a message that waits to be sent. Returns undefined for other items. */
export const textOf = ({ call: { name, args } }: Pick<Waiting, 'call'>) => {
  if (name === 'addCalEventCommunity') return args[0].type === 'message' ? args[0].comment : undefined
  const content = name === 'addMessage' && args[0]._content
  return typeof content === 'string' ? content : undefined
}
