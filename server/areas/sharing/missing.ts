import { refuse } from '../../connection/refuse'

/**
 * Nothing is done where somebody would be left out who was picked by name: handed over, archived or deleted since.
 * Whoever picked them would read that they have it, too.
 */
export function refuseMissing(picked: readonly string[], reached: readonly string[]) {
  const ids = new Set(reached)
  if (picked.every(id => ids.has(id))) return
  refuse('notAllYours', 'Alguna de las personas elegidas ya no está entre tus clientes. Vuelve a elegirlas.')
}

/** For what answers how many it reaches, so that one who has left does not hold back sixty. */
export function countReached({ length }: readonly unknown[]) {
  return length || refuse('nobodyReached', 'Así no le llega a nadie. Vuelve a elegir a las personas.')
}
