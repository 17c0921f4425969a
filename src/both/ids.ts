// The characters of ids. Characters that look alike are missing (0 O, 1 I l, U V), because users read ids aloud to each
// other.
const LETTERS = '23456789ABCDEFGHJKLMNPQRSTWXYZabcdefghijkmnopqrstuvwxyz'
const LENGTH = 17

const createId = (nextNumber: () => number) =>
  Array.from({ length: LENGTH }, () => LETTERS[Math.floor((nextNumber() / 2 ** 32) * LETTERS.length)]).join(
    '',
  )

/** Random numbers for 64 ids, which are requested together. A separate request for each id would be much slower. */
const randomNumbers = new Uint32Array(64 * LENGTH)
let used = randomNumbers.length
const nextRandom = () => {
  if (used === randomNumbers.length) {
    crypto.getRandomValues(randomNumbers)
    used = 0
  }
  return randomNumbers[used++]!
}
export const randomId = () => createId(nextRandom)

export const randomFileId = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(16)), byte => byte.toString(16).padStart(2, '0')).join('')

/** Hashes a text to the four numbers with which `idsFrom` starts. */
const hash = (text: string) => {
  const state = new Uint32Array([1779033703, 3144134277, 1013904242, 2773480762])
  for (const character of text) {
    for (let i = 0; i < 4; i++) {
      state[i] = Math.imul(state[i]! ^ character.codePointAt(0)! ^ state[(i + 1) % 4]!, 2654435761 + 2 * i)
      state[i]! ^= state[i]! >>> 15
    }
  }
  return state
}

/**
 * Returns a function that generates ids. The same seed always leads to the same ids. With a common seed, the page can
 * show a new document with its final id before the server has created the document.
 */
export const idsFrom = (seed: string) => {
  const [a, b, c, d] = hash(seed)
  const state = { a: a!, b: b!, c: c!, d: d! }
  const nextNumber = () => {
    const sum = (state.a + state.b + state.d++) | 0
    state.a = state.b ^ (state.b >>> 9)
    state.b = (state.c + (state.c << 3)) | 0
    state.c = (((state.c << 21) | (state.c >>> 11)) + sum) | 0
    return sum >>> 0
  }
  for (let i = 0; i < 12; i++) nextNumber()
  return () => createId(nextNumber)
}
