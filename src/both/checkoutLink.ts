import type { Campaign } from './campaign'
import { SERVICES } from './storedWords'

interface Query extends Campaign {
  /** The id of a plan, or "invitation" for a sign-up without one. */
  product?: string
  /** The id of an add-on. */
  addon?: string
  /** The names of tags that the new client gets. */
  tags?: readonly string[]
  /** That the team has made a link with these tags. */
  seal?: string
  /** What the new client receives, by the stored words. */
  services?: readonly string[]
  email?: string
  name?: string
  surname?: string
  /** That the link was read in a mail to this address. */
  proof?: string
}

/** Where the clients of a professional sign up: a path, for mails and links to share. */
export const checkoutPath = (subdomain: string, { tags = [], services = [], ...fields }: Query) => {
  const query = new URLSearchParams(Object.entries(fields).filter(([, value]) => value))
  tags.forEach((tag, at) => query.append(`tags[${at}]`, tag))
  services.forEach((service, at) => query.append(`services[${at}]`, service))
  return `/checkout-form/${encodeURIComponent(subdomain)}?${query}`
}

const queryOf = (address = '') => (URL.canParse(address) ? new URL(address) : new URL('none:')).searchParams

/** What only the server can have written there. */
export const signOfLink = (name: 'proof' | 'seal', address?: string) => queryOf(address).get(name) ?? ''
/** Invitations call the person by name, other links don't. */
export const namesSomebody = (address?: string) => queryOf(address).has('name')

/** The services that the professional has put into the link by which a client has come. */
export const servicesOfLink = (address?: string) => {
  const searchParams = queryOf(address)
  return SERVICES.filter(service =>
    [...searchParams].some(([name, value]) => name.startsWith('services[') && value === service),
  )
}
