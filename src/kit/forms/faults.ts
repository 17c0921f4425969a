import { gathering } from './gathering'

type Fault = () => boolean
const faults = gathering<Fault>('faults')

/**
 * For whoever saves what the inputs below hold: tells whether one of them shows an error of its own. What was typed
 * there is not what would be saved.
 */
export const useFaults = () => {
  const found = faults.gather()
  return () => [...found].some(isWrong => isWrong())
}

/** For an input that cannot take what was typed, and says so itself: as long as `isWrong`, nothing is saved. */
export const useFault = (isWrong: Fault) => faults.tell(isWrong)
