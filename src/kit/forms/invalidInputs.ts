import { createRegistry } from './registry'

type InvalidCheck = () => boolean
const checks = createRegistry<InvalidCheck>('faults')

/**
 * For forms: returns a function that tells whether an input of the form contains invalid text, such as "abc" in a
 * number field. Such an input has no value, so the form must not be saved: the user would lose the text that is on the
 * screen.
 */
export const useInvalidInputs = () => {
  const checksInside = checks.collect()
  return () => [...checksInside].some(isInvalid => isInvalid())
}

/** For inputs that show their own error: the form around them cannot be saved while `isInvalid` returns true. */
export const reportInvalidInput = (isInvalid: InvalidCheck) => checks.register(isInvalid)
