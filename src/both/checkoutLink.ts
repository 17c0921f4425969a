import type { Campaign } from './campaign'
import { SERVICES } from './storedWords'

interface Query extends Campaign {
  /** The id of a plan, or "invitation" for a sign-up without a plan. */
  product?: string
  /** The id of an add-on. */
  addon?: string
  /** The names of tags that the new client gets. */
  tags?: readonly string[]
  /** The server's signature, which proves that the team has created the link with these tags. */
  seal?: string
  /** The services for the new client: see `SERVICES`. */
  services?: readonly string[]
  email?: string
  name?: string
  surname?: string
  /** The server's signature, which proves that the link was sent to this email address. */
  proof?: string
}

/** Returns the path of the page on which clients of a business sign up, for emails and shared links. */
export const checkoutPath = (subdomain: string, { tags = [], services = [], ...fields }: Query) => {
  const query = new URLSearchParams(Object.entries(fields).filter(([, value]) => value))
  tags.forEach((tag, at) => query.append(`tags[${at}]`, tag))
  services.forEach((service, at) => query.append(`services[${at}]`, service))
  return `/checkout-form/${encodeURIComponent(subdomain)}?${query}`
}

const queryOf = (address = '') => (URL.canParse(address) ? new URL(address) : new URL('none:')).searchParams

/** Reads one of the server's signatures from the link. Returns an empty text if the link has none. */
export const signatureOfLink = (name: 'proof' | 'seal', address?: string) => queryOf(address).get(name) ?? ''
/** Whether the link is a personal invitation. Other links contain no name. */
export const isPersonalInvitation = (address?: string) => queryOf(address).has('name')

/** Returns the services that the link contains for the new client. */
export const servicesOfLink = (address?: string) => {
  const searchParams = queryOf(address)
  return SERVICES.filter(service =>
    [...searchParams].some(([name, value]) => name.startsWith('services[') && value === service),
  )
}
