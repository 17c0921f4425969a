import { Refused } from '../../connection/refuse'

/**
 * Nothing is done where somebody would be left out who was picked by name: handed over, archived or deleted since.
 * Whoever picked them would read that they have it, too. The page takes them out, and the next try is for the others.
 */
export function refuseMissing(picked: readonly string[], reached: readonly string[]) {
  const there = new Set(reached)
  const places = picked.flatMap((id, place) => (there.has(id) ? [] : [place]))
  if (!places.length) return
  const reason = 'Alguna de las personas elegidas ya no está entre tus clientes. Vuelve a elegirlas.'
  const gone = { places, of: picked.length }
  throw new Refused('notAllYours', reason, { gone })
}
