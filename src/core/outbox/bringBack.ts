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

const formOf = ({ key }: NonNullable<Waiting['returnsTo']>) =>
  sessionKey<Typed>(key, { keep: 'account', isWork: true })

/** Whether nothing else would have it once it is taken back: a file without a form, or a form that was filled in anew. */
export const isOnlyCopy = ({ returnsTo, files }: Pick<Waiting, 'returnsTo' | 'files'>) => {
  if (!returnsTo) return !!files.length
  const typed = new Map<string, unknown>(Object.entries(formOf(returnsTo).value ?? {}))
  return Object.entries(returnsTo.values).some(
    ([name, value]) => value && typed.get(name) && typed.get(name) !== value,
  )
}

/** What is not sent after all goes back into the form that it came from, beside what was typed there since. */
export const bringBack = async ({ returnsTo, files, contentOf }: Waiting) => {
  if (!returnsTo || isOnlyCopy({ returnsTo, files })) return
  const kept = await Promise.all(
    files.map(async file => [file.id, await keptFile(await contentOf(file), file.name)] as const),
  )
  const key = formOf(returnsTo)
  const typed: [string, unknown][] = Object.entries(key.value ?? {})
  const since = typed.filter(([, value]) => value !== undefined && value !== '')
  key.set({
    ...returnsTo.values,
    ...Object.fromEntries(since),
    ...(kept.length && { files: { ...Object.fromEntries(kept), ...key.value?.files } }),
  })
}
