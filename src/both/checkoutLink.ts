import { SERVICES } from './storedWords'

interface Query {
  /** The id of a plan, or "invitation" for a sign-up without one. */
  product?: string
  /** The id of an add-on. */
  addon?: string
  /** The names of tags that the new client gets. */
  tags?: readonly string[]
  /** What the new client receives, by the stored words. */
  services?: readonly string[]
  email?: string
  name?: string
  surname?: string
}

/** Where the clients of a professional sign up: a path, for mails and links to share. */
export const checkoutPath = (subdomain: string, { tags = [], services = [], ...fields }: Query) => {
  const query = new URLSearchParams(Object.entries(fields).filter(([, value]) => value))
  tags.forEach((tag, at) => query.append(`tags[${at}]`, tag))
  services.forEach((service, at) => query.append(`services[${at}]`, service))
  return `/checkout-form/${encodeURIComponent(subdomain)}?${query}`
}

/** The services that the professional has put into the link by which a client has come. */
export const servicesOfLink = (address = '') => {
  const { searchParams } = URL.canParse(address) ? new URL(address) : new URL('none:')
  return SERVICES.filter(service =>
    [...searchParams].some(([name, value]) => name.startsWith('services[') && value === service),
  )
}
