import { createRegistry } from './registry'

type Fault = () => boolean
const faults = createRegistry<Fault>('faults')

/**
 * For forms: returns a function that tells whether an input inside contains text that it cannot read, such as "abc" in
 * a number field. The form must not be saved then, because its value is not what the user sees.
 */
export const useInvalidInputs = () => {
  const found = faults.collect()
  return () => [...found].some(isWrong => isWrong())
}

/** For inputs that show their own error: the form around them cannot be saved while `isWrong` returns true. */
export const reportInvalidInput = (isWrong: Fault) => faults.register(isWrong)
