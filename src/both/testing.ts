/** Returns a random number generator for tests. The same `seed` gives the same numbers. */
export const createRandom = (seed: number) => {
  let state = seed * 7919 + 13
  return (limit: number) => {
    state = (state * 1_103_515_245 + 12_345) & 0x7fffffff
    return (state >> 16) % limit
  }
}
