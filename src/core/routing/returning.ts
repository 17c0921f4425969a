/**
 * Whether the user has come back to this page with the browser's back button, or from a page below it, such as the page
 * of a list entry. The list then shows the same rows as before. Otherwise it starts from the beginning.
 */
export const isReturning = () => {
  const { back, forward } = (history.state ?? {}) as { back?: string | null; forward?: string | null }
  return !!forward || !!back?.startsWith(`${location.pathname}/`)
}
