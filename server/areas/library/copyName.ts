/** Copies are numbered, also those of copies. `taken` are the names beside which it will stand. */
export function nameOfCopy(name: string, taken: readonly string[]) {
  const names = new Set(taken.map(other => other.trim().toLowerCase()))
  const first = `${name.replace(/ - copia( \d+)?$/, '')} - copia`
  const copies = [first, ...taken.map((_, at) => `${first} ${at + 2}`)]
  return copies.find(copy => !names.has(copy.toLowerCase()))!
}
