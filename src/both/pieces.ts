/** Some seconds on the slowest lines. Smaller ones would each be compressed worse. */
const LONGEST = 2 ** 15
/** By whole characters: half of one would not survive. */
const PIECE = new RegExp(`[^]{1,${LONGEST}}\\+*`, 'gu')

/**
 * A long message travels in pieces. Each that arrives is a sign of life, which tells a slow line from a dead one.
 * All but the last are marked with a "+", with which neither a message nor a last piece begins.
 */
export const piecesOf = (message: string) => {
  if (message.length <= LONGEST) return [message]
  const pieces = message.match(PIECE)!
  return pieces.map((piece, at) => (at < pieces.length - 1 ? `+${piece}` : piece))
}

export class Pieces {
  /** What has come of a message whose end is still to come. */
  begun = ''

  /** Gives the message with its last piece. */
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
