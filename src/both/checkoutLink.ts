interface Query {
  /** The id of a plan, or "invitation" for a sign-up without one. */
  product: string
  /** The names of tags that the new client gets. */
  tags?: readonly string[]
  email?: string
  name?: string
  surname?: string
}

/** Where the clients of a professional sign up: a path, for mails and links to share. */
export const checkoutPath = (subdomain: string, { tags = [], ...fields }: Query) => {
  const query = new URLSearchParams(Object.entries(fields).filter(([, value]) => value))
  tags.forEach((tag, at) => query.append(`tags[${at}]`, tag))
  return `/checkout-form/${encodeURIComponent(subdomain)}?${query}`
}
