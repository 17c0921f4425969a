import { promisify } from 'node:util'
import { constants, deflateRaw } from 'node:zlib'
import * as ws from 'ws'
import type { CollectionName } from '@/both/collectionNames'
import { encode } from '@/both/codec'
import { piecesOf } from '@/both/pieces'
import type { difference } from './difference'

/** A message, or a part of a long one. */
export type Piece = string | Buffer

/** Shorter messages are not compressed: that would cost more than it saves. */
export const WORTH_COMPRESSING = 4096

type Changed = NonNullable<ReturnType<typeof difference>>
const written = new WeakMap<Changed, string | Buffer[]>()

const write = (collection: CollectionName, changed: Changed) => {
  const text = encode({ collection, ...changed }).slice(1)
  return text.length < WORTH_COMPRESSING ? text : piecesOf(text).map(piece => Buffer.from(piece))
}

/** Many hear the same, each in a subscription of its own: all but its number is written once. */
export function newsOf(subscription: number, collection: CollectionName, changed: Changed): readonly Piece[] {
  const body = written.get(changed) ?? write(collection, changed)
  written.set(changed, body)
  const head = `{"type":"documents","subscription":${subscription},`
  return typeof body === 'string' ? [head + body] : [`+${head}`, ...body]
}

type Done = (error: Error | null, compressed: Buffer) => void
interface Compressor {
  params: { server_max_window_bits?: number }
  compress: (this: Compressor, piece: Piece, isWhole: boolean, done: Done) => void
}
const { prototype } = (ws as unknown as { PerMessageDeflate: { prototype: Compressor } }).PerMessageDeflate
const compressAnew = prototype.compress
const deflate = promisify<Buffer, object, Buffer>(deflateRaw)
const compressed = new WeakMap<Buffer, Promise<Buffer>>()

/** Without the end that every message has, and the protocol therefore leaves out. */
const compressOnce = async (piece: Buffer) =>
  (await deflate(piece, { finishFlush: constants.Z_SYNC_FLUSH })).subarray(0, -4)

// The library would compress a piece for each of its receivers. Only these pieces are sent as bytes.
prototype.compress = function (piece, isWhole, done) {
  if (typeof piece === 'string' || this.params.server_max_window_bits)
    return compressAnew.call(this, piece, isWhole, done)
  const known = compressed.get(piece) ?? compressOnce(piece)
  compressed.set(piece, known)
  known.then(bytes => done(null, bytes))
}
