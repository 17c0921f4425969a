/**
 * Returns the name for a copy: "Fuerza - copia", then "Fuerza - copia 2", even if the original is a copy itself.
 * `taken` are the names that are already in use.
 */
export function nameOfCopy(name: string, taken: readonly string[]) {
  const names = new Set(taken.map(other => other.trim().toLowerCase()))
  const first = `${name.replace(/ - copia( \d+)?$/, '')} - copia`
  const copies = [first, ...taken.map((_, at) => `${first} ${at + 2}`)]
  return copies.find(copy => !names.has(copy.toLowerCase()))!
}
