import { createRegistry } from './registry'

type Fault = () => boolean
const faults = createRegistry<Fault>('faults')

/**
 * For forms: returns a function that tells whether an input of the form contains invalid text, such as "abc" in a
 * number field. Such an input has no value, so the form must not be saved: the user would lose the text that is on the
 * screen.
 */
export const useInvalidInputs = () => {
  const found = faults.collect()
  return () => [...found].some(isWrong => isWrong())
}

/** For inputs that show their own error: the form around them cannot be saved while `isWrong` returns true. */
export const reportInvalidInput = (isWrong: Fault) => faults.register(isWrong)
