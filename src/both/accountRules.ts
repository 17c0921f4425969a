const WORD = /[^\s<>()[\]\\.,;:@"]+/.source
const LOCAL_PART = `(?:${WORD}(?:\\.${WORD})*|"[^"\\r\\n]+")`
const DOMAIN = /(?:\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[a-zA-Z\d-]+\.)+[a-zA-Z]{2,})/.source
const EMAIL = new RegExp(`^${LOCAL_PART}@${DOMAIN}$`)

export const isEmail = (text: string) => EMAIL.test(text)

export const SHORTEST_PASSWORD = 6
export const SHORTEST_BUSINESS = 3
export const LONGEST_NICKNAME = 24
/** The maximum length of the address with which a sign-up page was opened. Links in advertisements can be very long. */
export const LONGEST_REGISTRATION_LINK = 16_000

/** Whether a name consists of the letters A to Z, digits and spaces. The name becomes part of a web address. */
export const hasOnlyPlainLetters = (business: string) => /^[a-z\d ]+$/i.test(business)

/** The maximum length of a part of a domain name. */
const LONGEST_SUBDOMAIN = 63

/** Returns the subdomain for the name of a business: "My Gym" becomes "mygym". Shortens long names. */
export const subdomainOf = (business: string) =>
  business.replace(/\s/g, '').toLowerCase().slice(0, LONGEST_SUBDOMAIN)
