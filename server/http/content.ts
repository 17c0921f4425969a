/**
 * Sends content that fits into memory, such as pages, scripts and texts. Compresses it, and adds an ETag, so that
 * browsers do not load the same content twice.
 */
import { createHash } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { extname } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import { createCache } from './cache'
import { PAGE_POLICY } from './pagePolicy'

const TYPES: Record<string, string> = {
  avif: 'image/avif',
  css: 'text/css; charset=utf-8',
  gif: 'image/gif',
  heic: 'image/heic',
  heif: 'image/heif',
  html: 'text/html; charset=utf-8',
  ico: 'image/x-icon',
  jpeg: 'image/jpeg',
  jpg: 'image/jpeg',
  js: 'text/javascript; charset=utf-8',
  json: 'application/json; charset=utf-8',
  mp3: 'audio/mpeg',
  mp4: 'video/mp4',
  ogg: 'audio/ogg',
  pdf: 'application/pdf',
  png: 'image/png',
  svg: 'image/svg+xml',
  tif: 'image/tiff',
  tiff: 'image/tiff',
  txt: 'text/plain; charset=utf-8',
  wav: 'audio/wav',
  webmanifest: 'application/manifest+json',
  webp: 'image/webp',
  woff2: 'font/woff2',
}

export const typeOf = (name: string) =>
  TYPES[extname(name).slice(1).toLowerCase()] ?? 'application/octet-stream'

const brotli = promisify(brotliCompress)
const compressors = {
  br: (bytes: Buffer) => brotli(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 10 } }),
  gzip: promisify<Buffer, Buffer>(gzip),
}
type Encoding = keyof typeof compressors

const compressed = createCache<Buffer>(500)
const compress = (bytes: Buffer, encoding: Encoding, hash: string) =>
  compressed(`${encoding} ${hash}`, () => compressors[encoding](bytes))

const hashes = new WeakMap<Buffer, string>()
const hashOf = (bytes: Buffer) => {
  const hash = hashes.get(bytes) ?? createHash('sha256').update(bytes).digest('base64url')
  hashes.set(bytes, hash)
  return hash
}

const encodingFor = (request: IncomingMessage, type: string) => {
  if (!/^text\/|json|javascript|svg|manifest/.test(type)) return undefined
  const accepted = String(request.headers['accept-encoding'] ?? '')
  return (['br', 'gzip'] as const).find(encoding => new RegExp(`\\b${encoding}\\b`).test(accepted))
}

interface ContentOptions {
  type: string
  /** Default: the browser keeps a copy, but asks before each use whether it is still valid. */
  cacheControl?: string
}

export async function sendContent(
  request: IncomingMessage,
  response: ServerResponse,
  content: Buffer | string,
  { type, cacheControl = 'no-cache' }: ContentOptions,
) {
  const bytes = typeof content === 'string' ? Buffer.from(content) : content
  const hash = hashOf(bytes)
  const etag = `W/"${hash}"`
  response.setHeader('Cache-Control', cacheControl)
  response.setHeader('ETag', etag)
  response.setHeader('Vary', 'Accept-Encoding')
  if (type === TYPES.html) response.setHeader('Content-Security-Policy', PAGE_POLICY)
  if (request.headers['if-none-match']?.includes(etag)) return void response.writeHead(304).end()

  const encoding = encodingFor(request, type)
  const body = encoding ? await compress(bytes, encoding, hash) : bytes
  if (encoding) response.setHeader('Content-Encoding', encoding)
  response.setHeader('Content-Type', type)
  response.setHeader('Content-Length', body.length)
  response.end(request.method === 'HEAD' ? undefined : body)
}
