const RUN = /[^\s<>()[\]\\.,;:@"]+/.source
const LOCAL_PART = `(?:${RUN}(?:\\.${RUN})*|"[^"\\r\\n]+")`
const DOMAIN = /(?:\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[a-zA-Z\d-]+\.)+[a-zA-Z]{2,})/.source
const EMAIL = new RegExp(`^${LOCAL_PART}@${DOMAIN}$`)

export const isEmail = (text: string) => EMAIL.test(text)

export const SHORTEST_PASSWORD = 6
export const SHORTEST_BUSINESS = 3
export const LONGEST_NICKNAME = 24
/** Advertisers put much into the links that lead to a registration; browsers and servers take about as much. */
export const LONGEST_REGISTRATION_LINK = 16_000

/** Letters without accents, digits and blanks: the name becomes part of an address. */
export const hasOnlyPlainLetters = (business: string) => /^[a-z\d ]+$/i.test(business)

/** The first label of a business's own address. */
export const subdomainOf = (business: string) => business.replace(/\s/g, '').toLowerCase()
