/**
 * Splits long messages into pieces, and joins them again. The receiver can then distinguish a slow connection, on which
 * pieces still arrive, from a lost connection.
 */

/**
 * The maximum length of a piece, which takes some seconds on the slowest connections. Shorter pieces would compress
 * worse.
 */
const LONGEST = 2 ** 15
/**
 * Matches one piece. The piece includes all plus signs that follow, so that the next piece does not begin with a plus
 * sign. Because of the flag "u", no character is split.
 */
const PIECE = new RegExp(`[^]{1,${LONGEST}}\\+*`, 'gu')

/**
 * Splits a message into pieces. All pieces except the last get the prefix "+". The last piece, and a message that is
 * sent whole, never begin with "+".
 */
export const piecesOf = (message: string) => {
  if (message.length <= LONGEST) return [message]
  const pieces = message.match(PIECE)!
  return pieces.map((piece, at) => (at < pieces.length - 1 ? `+${piece}` : piece))
}

/** Joins the received pieces of one connection. */
export class Pieces {
  /** The received part of an incomplete message. */
  received = ''

  /** Returns the whole message when its last piece arrives, and undefined until then. */
  add(piece: string) {
    if (piece.startsWith('+')) {
      this.received += piece.slice(1)
      return undefined
    }
    const message = this.received + piece
    this.received = ''
    return message
  }
}
