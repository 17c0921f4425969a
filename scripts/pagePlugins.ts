/** Plugins for the build of the page (vite.config.ts). They speed up the first visit. */
import { readdirSync, readFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import type { Plugin } from 'vite'
import type { Texts } from '../src/both/texts'
import { ROUTES } from '../src/both/routes.ts'
import { findUsedTexts } from './usedTexts.ts'

/** Loads code on demand with our `loadAhead`, instead of the function that the bundler adds for `import()`. */
export const loadAhead: Plugin = {
  name: 'load-ahead',
  enforce: 'pre',
  load: {
    filter: { id: /preload-helper/ },
    handler: () => `export { loadAhead as __vitePreload } from '@/core/routing/loadAhead'`,
  },
}

type Bundle = Parameters<Extract<Plugin['generateBundle'], (...args: never) => unknown>>[1]
const chunksOf = (bundle: Bundle) => Object.values(bundle).filter(part => part.type === 'chunk')
type Chunk = ReturnType<typeof chunksOf>[number]

/** Returns the given files, and all files that they import. */
const withImports = (chunks: readonly Chunk[], first: readonly Chunk[]) => {
  const needed = new Set(first)
  for (const { imports } of needed)
    for (const chunk of chunks) if (imports.includes(chunk.fileName)) needed.add(chunk)
  return [...needed]
}

/** Writes screens.json, which tells the server the files that each screen needs. A screen has the name of its route. */
export const filesOfScreens: Plugin = {
  name: 'files-of-screens',
  generateBundle(_, bundle) {
    const chunks = chunksOf(bundle)
    const filesFor = (screen: Chunk) =>
      withImports(chunks, [screen])
        .filter(({ isEntry }) => !isEntry)
        .flatMap(({ fileName, viteMetadata }) => [fileName, ...(viteMetadata?.importedCss ?? [])])
    const screens = chunks.flatMap(chunk =>
      chunk.moduleIds
        .map(id => /\/src\/areas\/.+\/(\w+)\.vue$/.exec(id)?.[1])
        .filter(name => name && name in ROUTES)
        .map(name => [name, filesFor(chunk)]),
    )
    const source = JSON.stringify(Object.fromEntries(screens))
    this.emitFile({ type: 'asset', fileName: 'screens.json', source })
  },
}

const folder = new URL('../src/i18n/', import.meta.url).pathname
const textsOf = (language: string): Texts =>
  Object.fromEntries(
    readdirSync(join(folder, language))
      .filter(name => name.endsWith('.json'))
      .map(name => [basename(name, '.json'), JSON.parse(readFileSync(join(folder, language, name), 'utf8'))]),
  )

const pickUsedTexts = (texts: Texts, isUsed: (key: string) => boolean, path = ''): Texts => {
  const used: Texts = {}
  for (const [name, text] of Object.entries(texts)) {
    const key = path + name
    if (typeof text === 'string') {
      if (isUsed(key)) used[name] = text
      continue
    }
    const usedBelow = pickUsedTexts(text, isUsed, `${key}.`)
    if (Object.keys(usedBelow).length) used[name] = usedBelow
  }
  return used
}

/** Writes smaller files of texts for visitors. They contain only the texts that the code of the first page uses. */
export const textsOfFirstPage: Plugin = {
  name: 'texts-of-first-page',
  generateBundle(_, bundle) {
    const chunks = chunksOf(bundle)
    const firstChunks = withImports(
      chunks,
      chunks.filter(({ isEntry }) => isEntry),
    )
    const code = firstChunks.flatMap(({ modules }) => Object.values(modules).map(module => module.code ?? ''))
    const { isUsed } = findUsedTexts(code, true)
    for (const language of ['es', 'en']) {
      const source = JSON.stringify(pickUsedTexts(textsOf(language), isUsed))
      this.emitFile({ type: 'asset', fileName: `texts/door/${language}.json`, source })
    }
  },
}
