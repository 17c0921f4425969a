import type { CalEvent, VoiceNote } from '@/both/contract/calEvents'

export interface MessageValues {
  /** From "0" to "23". */
  hour: string
  text: string
  note?: VoiceNote
}

export const messageHours = Array.from({ length: 24 }, (_, hour) => ({
  value: String(hour),
  label: `${String(hour).padStart(2, '0')}:00`,
}))

/** Returns the values of the form for a stored message, or for a new message. */
export const messageValues = (
  stored: Partial<Pick<CalEvent, 'msgText' | 'content'>> = {},
  hour = 9,
): MessageValues => ({
  hour: String(hour),
  text: stored.msgText ?? '',
  note: stored.content,
})

/** Returns the fields to store: either the voice note or the text. */
export const messageTask = ({ text, note }: MessageValues) => (note ? { content: note } : { msgText: text })

export const isEmptyMessage = ({ text, note }: MessageValues) => !note && !text.trim()
