import { pathForWithParams, type RouteName } from '@/core/routing'
import { sessionKey } from '@/core/session'
import { clientFileSections } from './entries'

const lastSection = sessionKey<RouteName>('clientFileSection', { default: 'clientInformation' })

/** Stores the section of a client's file that is open. Does nothing for other routes. */
export const rememberSection = (route: unknown) => {
  const section = clientFileSections.find(entry => entry.route === route)
  if (section) lastSection.set(section.route)
}

/** Returns the address of a client's file, at the section that was open for the previous client. */
export const pathOfClientFile = (clientId: string) =>
  pathForWithParams(lastSection.value, 'clientId', clientId)
