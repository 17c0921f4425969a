import { refuse } from '../../rights/refuse'

/**
 * Throws if a client whom the user has picked by name is missing, for example because the client was deleted.
 * Otherwise, the user would believe that the client is included. The error contains the positions of the missing
 * clients, so that the page can remove them before the next attempt.
 */
export function checkAllReached(picked: readonly string[], reached: readonly string[]) {
  const reachedIds = new Set(reached)
  const places = picked.flatMap((id, place) => (reachedIds.has(id) ? [] : [place]))
  if (places.length) refuse('notAllYours', { gone: { places, of: picked.length } })
}
