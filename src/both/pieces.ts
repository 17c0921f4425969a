/** The maximum length of a piece: some seconds on the slowest connections. Shorter pieces would compress worse. */
const LONGEST = 2 ** 15
/** Takes the plus signs that follow, so that no piece begins with one. The flag "u" keeps characters whole. */
const PIECE = new RegExp(`[^]{1,${LONGEST}}\\+*`, 'gu')

/**
 * Splits a long message into pieces, so that the receiver can tell a slow connection from a lost one. All pieces except
 * the last begin with "+". Neither a whole message nor a last piece ever does.
 */
export const piecesOf = (message: string) => {
  if (message.length <= LONGEST) return [message]
  const pieces = message.match(PIECE)!
  return pieces.map((piece, at) => (at < pieces.length - 1 ? `+${piece}` : piece))
}

export class Pieces {
  /** The received part of an incomplete message. */
  begun = ''

  /** Returns the whole message when its last piece arrives. */
  add(piece: string) {
    if (piece.startsWith('+')) {
      this.begun += piece.slice(1)
      return undefined
    }
    const message = this.begun + piece
    this.begun = ''
    return message
  }
}
