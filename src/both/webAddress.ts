/**
 * Completes a typed web address with "https://" if necessary. Returns undefined if it is not a valid http or https
 * address.
 */
export const webAddress = (typed = '') => {
  const text = typed.trim()
  const full = /^[a-z][a-z\d+.-]*:(?!\d)/i.test(text) ? text : `https://${text}`
  const isWeb = /^https?:\/\/[^\s/]+\.[^\s]+$/i.test(full) && URL.canParse(full)
  return isWeb ? full : undefined
}
