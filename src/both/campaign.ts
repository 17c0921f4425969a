const FIELDS = ['utm_source', 'utm_medium', 'utm_campaign', 'utm_content'] as const
export type Campaign = { [Field in (typeof FIELDS)[number]]?: string }

/** Reads the advertising campaign (`utm_…` parameters) from a web address. */
export const campaignOf = (address = ''): Campaign | undefined => {
  const parameters = URL.canParse(address) ? new URL(address).searchParams : undefined
  const entries = FIELDS.flatMap(field => {
    const value = parameters?.get(field)
    return value ? [[field, value.slice(0, 200)]] : []
  })
  return entries.length ? Object.fromEntries(entries) : undefined
}
