/** When the user cancels an entry of the outbox, returns its data to the form. */
import { sessionKey } from '../session'
import type { Waiting } from './waiting'

/** A file as the device stores it. It is stored as bytes, because iPhones lose stored `File` objects. */
export interface DeviceFile {
  readonly name: string
  readonly type: string
  readonly bytes: ArrayBuffer
}
export const toDeviceFile = async (file: Blob, name: string): Promise<DeviceFile> => ({
  name,
  type: file.type,
  bytes: await file.arrayBuffer(),
})

/** Whether the data of an entry stays on this device when the user cancels the entry. */
export const keepsDataWhenTakenBack = ({ returnsTo, holds }: Pick<Waiting, 'returnsTo' | 'holds'>) =>
  !!returnsTo || !!holds.length

export const returnToForm = async ({ returnsTo, files, contentOf }: Waiting) => {
  if (!returnsTo) return
  const storedFiles = await Promise.all(
    files.map(async file => [file.id, await toDeviceFile(await contentOf(file), file.name)] as const),
  )
  const withFiles = (values?: object) => ({
    ...values,
    ...(storedFiles.length && { files: Object.fromEntries(storedFiles) }),
  })
  const { key, draft, values } = returnsTo
  const typed = draft
    ? { ...draft, values: withFiles(draft.values), changedAt: new Date() }
    : withFiles(values)
  sessionKey(key, { keep: 'account', everywhere: true, isWork: true }).set(typed)
}
