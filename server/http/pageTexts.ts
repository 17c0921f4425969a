import { readdir, readFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const folder = fileURLToPath(new URL('../../src/i18n', import.meta.url))

const languages = async () => {
  const entries = await readdir(folder, { withFileTypes: true })
  return entries.filter(entry => entry.isDirectory()).map(({ name }) => name)
}

async function read(language: string) {
  if (!(await languages()).includes(language)) return undefined
  const files = (await readdir(join(folder, language))).filter(file => file.endsWith('.json')).sort()
  const parts = files.map(async file => {
    const texts = await readFile(join(folder, language, file), 'utf8')
    return `${JSON.stringify(basename(file, '.json'))}:${texts}`
  })
  return Buffer.from(`{${(await Promise.all(parts)).join(',')}}`)
}

const known = new Map<string, Buffer>()

/**
 * Returns all texts of a language as JSON, with one field for each file: the texts of `clients.json` are in the field
 * `clients`.
 */
export async function textsOf(language: string) {
  const texts = known.get(language) ?? (await read(language))
  if (texts) known.set(language, texts)
  return texts
}

const signInTextsFolder = fileURLToPath(new URL('../../dist/texts/door', import.meta.url))
/**
 * Returns only the texts that the page needs before the sign-in. The build collects these texts. Without a build,
 * returns all texts.
 */
export const textsBeforeSignIn = async (language: string) =>
  (await languages()).includes(language)
    ? readFile(join(signInTextsFolder, `${language}.json`)).catch(() => textsOf(language))
    : undefined

/** Clears the cache of texts. Called in development when a text has changed. */
export const forgetTexts = () => known.clear()
