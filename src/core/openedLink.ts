import type { LocationQuery } from 'vue-router'
import { router } from './routing'
import { windowKey } from './session'

/** Whom an invitation names, and what proves that its mail was read. */
const PERSONAL = ['email', 'name', 'surname', 'proof']

const invitation = windowKey<{ path: string; query: LocationQuery }>('invitation')

const parted = (query: LocationQuery) => {
  const [personal, others] = [true, false].map(isWanted =>
    Object.entries(query).filter(([name]) => PERSONAL.includes(name) === isWanted),
  )
  return [Object.fromEntries(personal!), Object.fromEntries(others!)] as const
}

/**
 * What the link of the sign-up held when it was opened. What is personal leaves the browser's address, since the
 * trainer's advertising tags read that; this window goes on knowing it.
 */
export const openedLink = () => {
  const { path, query: open, hash } = router.currentRoute.value
  const [personal, others] = parted(open)
  const isNamed = Object.keys(personal).length > 0
  if (isNamed) invitation.set({ path, query: personal })
  const query = { ...others, ...(invitation.value?.path === path && invitation.value.query) }
  return {
    query,
    address: location.origin + router.resolve({ path, query }).fullPath,
    /** Whoever signs up is another person than the link has named. */
    forgetPerson: () => invitation.set(undefined),
    /** Once it is over, nobody else reads what is personal. */
    hidden: isNamed ? router.replace({ query: others, hash }) : undefined,
  }
}
