import type { LocationQuery } from 'vue-router'
import { router } from './routing'
import { windowKey } from './session'

/** The query parameters that name the invited person, and the proof that this person has received the mail. */
const PERSONAL = ['email', 'name', 'surname', 'proof']

const invitation = windowKey<{ path: string; query: LocationQuery }>('invitation')

const splitParameters = (query: LocationQuery) => {
  const [personal, others] = [true, false].map(isPersonal =>
    Object.entries(query).filter(([name]) => PERSONAL.includes(name) === isPersonal),
  )
  return [Object.fromEntries(personal!), Object.fromEntries(others!)] as const
}

/**
 * Returns the query of the sign-up link that the visitor has opened. Moves the personal parameters from the browser's
 * address to a value for this window, because the trainer's advertising scripts can read the address.
 */
export const openedLink = () => {
  const { path, query: open, hash } = router.currentRoute.value
  const [personal, others] = splitParameters(open)
  const hasPersonalParameters = Object.keys(personal).length > 0
  if (hasPersonalParameters) invitation.set({ path, query: personal })
  const query = { ...others, ...(invitation.value?.path === path && invitation.value.query) }
  return {
    query,
    address: location.origin + router.resolve({ path, query }).fullPath,
    /** Call this if the visitor is not the person for whom the link was made. */
    forgetPerson: () => invitation.set(undefined),
    /**
     * Resolves once the personal parameters are removed from the address. Undefined if the link had no personal
     * parameters.
     */
    hidden: hasPersonalParameters ? router.replace({ query: others, hash }) : undefined,
  }
}
