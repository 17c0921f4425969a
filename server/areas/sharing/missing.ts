import { Refused } from '../../connection/refuse'

/**
 * Throws if somebody who was picked by name is not reached, because the client was archived, deleted or given to a
 * colleague since. Otherwise the caller would believe that this client is included. The error contains the positions of
 * these clients, so that the page can remove them before the next attempt.
 */
export function checkAllReached(picked: readonly string[], reached: readonly string[]) {
  const there = new Set(reached)
  const places = picked.flatMap((id, place) => (there.has(id) ? [] : [place]))
  if (!places.length) return
  const reason = 'Alguna de las personas elegidas ya no está entre tus clientes. Vuelve a elegirlas.'
  const gone = { places, of: picked.length }
  throw new Refused('notAllYours', reason, { gone })
}
