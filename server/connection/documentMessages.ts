/**
 * Converts changes of documents to messages for the subscriptions. Many pages get the same change, so each change is
 * encoded and compressed once for all of them.
 */
import { promisify } from 'node:util'
import { constants, deflateRaw } from 'node:zlib'
import * as ws from 'ws'
import type { CollectionName } from '@/both/collectionNames'
import { encode } from '@/both/codec'
import { piecesOf } from '@/both/pieces'
import type { difference } from './difference'

/** A short message, or a piece of a long one. */
export type Piece = string | Buffer

/** In characters: compressing a shorter message costs more than it saves. */
export const WORTH_COMPRESSING = 4096

type ListChange = NonNullable<ReturnType<typeof difference>>
const encodedChanges = new WeakMap<ListChange, string | Buffer[]>()

const encodeChange = (collection: CollectionName, changed: ListChange) => {
  const text = encode({ collection, ...changed }).slice(1)
  return text.length < WORTH_COMPRESSING ? text : piecesOf(text).map(piece => Buffer.from(piece))
}

/**
 * Returns the messages that send a change to a subscription. The messages for different subscriptions differ only in
 * the number of the subscription, so the rest is encoded once.
 */
export function documentMessages(
  subscription: number,
  collection: CollectionName,
  changed: ListChange,
): readonly Piece[] {
  const body = encodedChanges.get(changed) ?? encodeChange(collection, changed)
  encodedChanges.set(changed, body)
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

/** Compresses a piece of a message. The WebSocket protocol demands that the last four bytes are left out. */
const compressOnce = async (piece: Buffer) =>
  (await deflate(piece, { finishFlush: constants.Z_SYNC_FLUSH })).subarray(0, -4)

// Replaces a function of the `ws` library, which would compress the same change again for each receiver. Only long
// changes from `documentMessages` are buffers. The library still compresses texts.
prototype.compress = function (piece, isWhole, done) {
  if (typeof piece === 'string' || this.params.server_max_window_bits)
    return compressAnew.call(this, piece, isWhole, done)
  const known = compressed.get(piece) ?? compressOnce(piece)
  compressed.set(piece, known)
  known.then(bytes => done(null, bytes))
}
