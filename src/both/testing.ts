/** The same numbers for the same life, each below a limit. */
export const diceOf = (life: number) => {
  let state = life * 7919 + 13
  return (limit: number) => {
    state = (state * 1_103_515_245 + 12_345) & 0x7fffffff
    return (state >> 16) % limit
  }
}
