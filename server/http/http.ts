/**
 * Answers the HTTP requests for the page and its texts, stored files, uploads, and the outbox, which shows the sent
 * mails. `server/areas` adds further pages, such as those of the card provider. Calls and subscriptions use the
 * WebSocket of `server/connection` instead.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import { encode } from '@/both/codec'
import { countFor } from '../connection/attempts'
import { networkOf } from '../connection/networks'
import { isFromOtherSite } from '../connection/origins'
import { Refused, refusalOf, refuse } from '../rights/refuse'
import { outboxAsJson } from '../mails/outbox'
import { outboxPage } from '../mails/outboxPage'
import { sendContent, typeOf } from './content'
import { sendFile } from './download'
import { sendFavicon } from './favicon'
import { sendPage } from './page'
import { setFileCookie } from './reader'
import { runTestSwitch } from './testSwitches'
import { textsBeforeSignIn, textsOf } from './pageTexts'
import { receiveFile, resumeFile, uploadState } from './upload'

export interface HttpOptions {
  /** The pages that `server/areas` adds, for reading (GET) and for writing (POST). */
  areas: { reading: Pages; writing: Pages }
  testMode?: boolean
  /** Only in development: answers the requests for the page. Otherwise, the page is read from `dist`. */
  page?: (request: IncomingMessage, response: ServerResponse) => void
}

export type Answer = (request: IncomingMessage, response: ServerResponse, parts: string[]) => unknown

const html = { type: typeOf('page.html') }
const json = { type: typeOf('answer.json') }

/**
 * Patterns of paths, each with the function that answers requests for it. The function gets the groups of the pattern
 * as `parts`.
 */
export type Pages = readonly (readonly [RegExp, Answer])[]

const reading: Pages = [
  // Pages that have lost the connection ask here whether the server is back.
  [/^\/alive$/, (_, response) => response.writeHead(204, { 'Cache-Control': 'no-store' }).end()],
  [/^\/cdn\/storage\/(\w+)\/(\w+)\/(\w+)\/[^/]*$/, sendFile],
  [
    /^\/upload\/(\w+)\/([0-9a-f]{32})$/,
    async (request, response, [collection, id]) => {
      response.setHeader('Cache-Control', 'no-store')
      sendValue(response, await uploadState(request, collection!, id!))
    },
  ],
  [/^\/favicon_([^/]+)\.png$/, sendFavicon],
  [
    /^\/texts\/([\w-]+)\.json$/,
    async (request, response, [language]) =>
      sendContent(request, response, (await textsOf(language!)) ?? refuse('notFound'), json),
  ],
  [
    /^\/texts\/door\/([\w-]+)\.json$/,
    async (request, response, [language]) =>
      sendContent(request, response, (await textsBeforeSignIn(language!)) ?? refuse('notFound'), json),
  ],
  [
    /^\/outbox\.json$/,
    (request, response) => {
      const mails = outboxAsJson(`http://${request.headers.host}`)
      return sendContent(request, response, JSON.stringify(mails), json)
    },
  ],
  [
    /^\/outbox(?:\/(\w+))?$/,
    (request, response, [id]) => sendContent(request, response, outboxPage(id), html),
  ],
]

const sendValue = (response: ServerResponse, value: unknown) =>
  response.setHeader('Content-Type', json.type).end(encode(value))

const writing: Pages = [
  [/^\/reader$/, setFileCookie],
  [
    /^\/upload\/(\w+)$/,
    async (request, response, [collection]) => sendValue(response, await receiveFile(request, collection!)),
  ],
  [
    /^\/upload\/(\w+)\/([0-9a-f]{32})\/(\d{1,9})$/,
    async (request, response, [collection, id, from]) =>
      sendValue(response, await resumeFile(request, collection!, id!, Number(from))),
  ],
]

/**
 * Limits the number of requests to these pages, because they need no sign-in, and each request may store something
 * permanently.
 */
const limitedFor = (request: IncomingMessage, pages: Pages): Pages =>
  pages.map(([pattern, send]) => [
    pattern,
    (...args) => {
      countFor(networkOf(request.socket), 'formSteps')
      return send(...args)
    },
  ])

const testing: Pages = [
  [
    /^\/test\/(\w+)$/,
    async (request, response, [name]) => {
      await runTestSwitch(name!, request)
      response.writeHead(204).end()
    },
  ],
]

const SAFE_HEADERS = new Map([
  ['X-Content-Type-Options', 'nosniff'],
  ['Referrer-Policy', 'strict-origin-when-cross-origin'],
  ['Content-Security-Policy', "frame-ancestors 'self'"],
])

const pathOf = (request: IncomingMessage) => {
  try {
    return decodeURIComponent(new URL(`http://server${request.url}`).pathname)
  } catch {
    return refuse('badInput')
  }
}

function answer(request: IncomingMessage, response: ServerResponse, { areas, testMode, page }: HttpOptions) {
  const path = pathOf(request)
  const isReading = request.method === 'GET' || request.method === 'HEAD'
  if (!isReading && isFromOtherSite(request)) refuse('forbidden')
  const pages = isReading
    ? [...reading, ...areas.reading]
    : [...writing, ...limitedFor(request, areas.writing), ...(testMode ? testing : [])]
  for (const [pattern, send] of pages) {
    const found = pattern.exec(path)
    if (found) return send(request, response, found.slice(1))
  }
  if (!isReading) return refuse('notFound')
  return page ? page(request, response) : sendPage(request, response, path)
}

const STATUS: Record<string, number> = {
  notFound: 404,
  signedOut: 401,
  forbidden: 403,
  emptyFile: 413,
  over10MB: 413,
  over30MB: 413,
}

export async function handleRequest(
  request: IncomingMessage,
  response: ServerResponse,
  options: HttpOptions,
) {
  response.setHeaders(SAFE_HEADERS)
  try {
    await answer(request, response, options)
  } catch (error) {
    // The answer was interrupted, for example because the user has closed the page.
    if (response.headersSent) return void response.destroy()
    const refusal = refusalOf(error, `${request.method} ${request.url}`)
    response.statusCode = error instanceof Refused ? (STATUS[refusal.code] ?? 400) : 500
    response.setHeader('Content-Type', json.type).end(JSON.stringify(refusal))
  }
}
