import { pathForWithParams, type RouteName } from '@/core/routing'
import { sessionKey } from '@/core/session'
import { clientFileSections } from './entries'

const lastSection = sessionKey<RouteName>('clientFileSection', { default: 'clientInformation' })

export const rememberSection = (route: unknown) => {
  const section = clientFileSections.find(entry => entry.route === route)
  if (section) lastSection.set(section.route)
}

/** Opens the same section that was open for the previous client. */
export const pathOfClientFile = (clientId: string) =>
  pathForWithParams(lastSection.value, 'clientId', clientId)
