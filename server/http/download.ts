/**
 * Sends stored files, such as photos and documents. `fileAccess.ts` decides who may open a file.
 */
import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { pipeline } from 'node:stream/promises'
import { FILE_COLLECTIONS } from '@/both/collectionNames'
import type { FileDocument } from '@/both/contract/core'
import { refuse } from '../rights/refuse'
import { db } from '../store/store'
import { typeOf } from './content'
import { contentOf } from './files'
import { mayOpen, isOpen } from './fileAccess'
import { isFileKey, readerOf } from './reader'

/** Whether browsers may run scripts in files of this type. This applies to SVG pictures, and to every other XML type. */
const mayHaveScripts = (type: string) => /xml|html/i.test(type)
/**
 * Whether files of this type may open in the browser. Other files might run as a page or script of this site, so
 * browsers may only save them.
 */
const isHarmless = (type: string) => /^(image|audio|video)\/|^application\/pdf$|^text\/plain\b/.test(type)

const asParameter = (name: string) =>
  encodeURIComponent(name).replace(/['()*]/g, sign => `%${sign.charCodeAt(0).toString(16)}`)

/**
 * Reads the query of the address. With `download`, the browser saves the file instead of opening it. `name` is the name
 * for the saved file, and `key` comes from `createFileKey`.
 */
const readQuery = ({ url }: IncomingMessage) => {
  const query = new URL(url ?? '', 'http://server').searchParams
  return { isSaved: query.has('download'), name: query.get('name'), key: query.get('key') }
}

/**
 * Returns how long browsers may cache the file. For a private file, the browser has to ask before each use, because
 * another user may have signed in, or the user may have lost access to the file.
 */
const cacheControlOf = (file: FileDocument) =>
  isOpen(file) ? 'private, max-age=31536000, immutable' : 'private, no-cache'

const headersOf = (name: string, type: string, isSaved: boolean) => {
  const opensInPlace = isHarmless(type) && !mayHaveScripts(type) && !isSaved
  return {
    'Accept-Ranges': 'bytes',
    'Content-Type': isHarmless(type) ? type : 'application/octet-stream',
    'Content-Disposition': `${opensInPlace ? 'inline' : 'attachment'}; filename*=UTF-8''${asParameter(name)}`,
    // Blocks scripts if the file is opened as a page. Styles are allowed, because SVG pictures need them.
    ...(!opensInPlace && {
      'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'; img-src data:; sandbox",
    }),
  }
}

/**
 * Returns the part of the file that was requested. Players request parts, mostly when the user jumps to another place
 * in a recording.
 */
const rangeOf = (header: string | undefined, size: number) => {
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? []
  if (!from && !to) return undefined
  if (!from) return { start: Math.max(0, size - Number(to)), end: size - 1 }
  return { start: Number(from), end: to ? Math.min(Number(to), size - 1) : size - 1 }
}

/** Sends a version of a stored file, such as its thumbnail, or the original if there is no such version. */
export async function sendFile(
  request: IncomingMessage,
  response: ServerResponse,
  [collectionName, id, wanted]: string[],
) {
  const collection = FILE_COLLECTIONS.find(name => name === collectionName)
  const file = (collection && db[collection].findOne(id!)) ?? refuse('notFound')
  const { isSaved, name, key } = readQuery(request)
  if (!isOpen(file) && !isFileKey(file._id, key) && !mayOpen(readerOf(request), file)) refuse('notFound')
  const version = Object.hasOwn(file.versions, wanted!) ? wanted! : 'original'
  const etag = `"${file._id}-${version}"`
  response.setHeader('Cache-Control', cacheControlOf(file)).setHeader('ETag', etag)
  if (request.headers['if-none-match']?.includes(etag)) return void response.writeHead(304).end()
  const path = contentOf(file._id, version)
  const { size } = await stat(path)

  const type = version === 'original' ? file.type : typeOf(`thumbnail.${file.versions[version]!.extension}`)
  response.setHeaders(new Map(Object.entries(headersOf(name ?? file.name, type, isSaved))))
  const range = rangeOf(request.headers.range, size)
  if (range && range.start > range.end) {
    return void response.writeHead(416, { 'Content-Range': `bytes */${size}` }).end()
  }
  const { start, end } = range ?? { start: 0, end: size - 1 }
  if (range) response.setHeader('Content-Range', `bytes ${start}-${end}/${size}`)
  response.writeHead(range ? 206 : 200, { 'Content-Length': end - start + 1 })
  if (request.method === 'HEAD') return void response.end()
  await pipeline(createReadStream(path, { start, end }), response)
}
