/**
 * Sends the built page from `dist`. All screens have the same HTML, which differs only in the list of files that it
 * loads first.
 */
import { readFile, stat } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { extname, join, sep } from 'node:path'
import { fileURLToPath } from 'node:url'
import { ROUTES } from '@/both/routes'
import { refuse } from '../rights/refuse'
import { renderSettings } from '../settings'
import { sendContent, typeOf } from './content'
import { createCache } from './cache'

const built = fileURLToPath(new URL('../../dist', import.meta.url))

const YEAR = 'public, max-age=31536000, immutable'
const HOUR = 'public, max-age=3600'

const unlessMissing = <T>(reading: Promise<T>) =>
  reading.catch((error: NodeJS.ErrnoException) => {
    if (/^(ENOENT|EISDIR|ENOTDIR|ENAMETOOLONG)$/.test(error.code ?? '')) return undefined
    throw error
  })

const read = async (path: string) => {
  const file = join(built, path)
  return !file.startsWith(built + sep) || file.includes('\0') ? undefined : unlessMissing(readFile(file))
}

const routes = Object.entries(ROUTES).map(
  ([name, [path]]) => [name, new RegExp(`^${path.replace(/:\w+/g, '[^/]+')}$`)] as const,
)
const routeAt = (path: string) => routes.find(([, pattern]) => pattern.test(path))?.[0] ?? ''

/**
 * Returns the HTML for a route. It contains the list of files that the screen needs, which `connect.js` loads
 * immediately.
 */
async function renderPage(route: string) {
  const [page, screens] = await Promise.all(['index.html', 'screens.json'].map(read))
  const files = screens && JSON.parse(screens.toString())[route]
  const ahead = `<script type="application/json" id="ahead">${JSON.stringify(files ?? [])}</script>`
  const html = String(page).replace('<script src="/connect.js"', start => ahead + start)
  return Buffer.from(renderSettings(html))
}

const rendered = createCache<Buffer>(routes.length + 1)
/** Returns the HTML for a path. The HTML is cached until the next build. */
async function readPage(path: string) {
  const found = await unlessMissing(stat(join(built, 'index.html')))
  const route = routeAt(path)
  return found && rendered(`${found.mtimeMs} ${route}`, () => renderPage(route))
}

/** Whether a request without a matching file is for a screen of the application. */
const isScreen = (request: IncomingMessage, path: string) =>
  !extname(path) || Boolean(request.headers.accept?.includes('text/html'))

/** Sends the built page and its files. */
export async function sendPage(request: IncomingMessage, response: ServerResponse, path: string) {
  const file = path === '/index.html' ? undefined : await read(path)
  if (file) {
    // The names of the files in `/assets/` change with their content, so browsers may keep them.
    const cacheControl = path.startsWith('/assets/') ? YEAR : HOUR
    return sendContent(request, response, file, { type: typeOf(path), cacheControl })
  }
  const page = isScreen(request, path) && (await readPage(path))
  if (!page) return refuse('notFound')
  return sendContent(request, response, page, { type: typeOf('index.html') })
}
