/** A typed address as one that may be opened: http or https alone, and https where neither was typed. */
export const webAddress = (typed = '') => {
  const text = typed.trim()
  const full = /^[a-z][a-z\d+.-]*:(?!\d)/i.test(text) ? text : `https://${text}`
  const isWeb = /^https?:\/\/[^\s/]+\.[^\s]+$/i.test(full) && URL.canParse(full)
  return isWeb ? full : undefined
}
