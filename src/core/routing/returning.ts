/**
 * Whether the user has come back to this page, with the browser's back button or from a subpage, such as the page of a
 * list entry. Screens then show the same state as before.
 */
export const isReturning = () => {
  const { back, forward } = (history.state ?? {}) as { back?: string | null; forward?: string | null }
  return !!forward || !!back?.startsWith(`${location.pathname}/`)
}
