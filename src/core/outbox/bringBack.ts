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

type Typed = object & { readonly files?: Readonly<Record<string, KeptFile>> }

/** What is not sent after all goes back into the form that it came from, beside what was typed there since. */
export const bringBack = async ({ returnsTo, files, contentOf }: Waiting) => {
  if (!returnsTo) return
  const kept = await Promise.all(
    files.map(async file => [file.id, await keptFile(await contentOf(file), file.name)] as const),
  )
  const key = sessionKey<Typed>(returnsTo.key, { keep: 'account', isWork: true })
  const typed: [string, unknown][] = Object.entries(key.value ?? {})
  const since = typed.filter(([, value]) => value !== undefined && value !== '')
  key.set({
    ...returnsTo.values,
    ...Object.fromEntries(since),
    ...(kept.length && { files: { ...Object.fromEntries(kept), ...key.value?.files } }),
  })
}
