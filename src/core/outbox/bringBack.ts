import { sessionKey } from '../session'
import type { Waiting } from './waiting'

/** A file as it is kept with what somebody has typed: as plain bytes, since iPhones lose files that are kept. */
export interface KeptFile {
  readonly name: string
  readonly type: string
  readonly bytes: ArrayBuffer
}
export const keptFile = async (file: Blob, name: string): Promise<KeptFile> => ({
  name,
  type: file.type,
  bytes: await file.arrayBuffer(),
})

/** Whether a form or a run on this device still has it once it is taken back. */
export const isHeldElsewhere = ({ returnsTo, holds }: Pick<Waiting, 'returnsTo' | 'holds'>) =>
  !!returnsTo || !!holds.length

/** What is not sent after all is found again in the form that it came from. */
export const bringBack = async ({ returnsTo, files, contentOf }: Waiting) => {
  if (!returnsTo) return
  const kept = await Promise.all(
    files.map(async file => [file.id, await keptFile(await contentOf(file), file.name)] as const),
  )
  const withFiles = (values?: object) => ({
    ...values,
    ...(kept.length && { files: Object.fromEntries(kept) }),
  })
  const { key, draft, values } = returnsTo
  const typed = draft
    ? { ...draft, values: withFiles(draft.values), changedAt: new Date() }
    : withFiles(values)
  sessionKey(key, { keep: 'account', everywhere: true, isWork: true }).set(typed)
}
