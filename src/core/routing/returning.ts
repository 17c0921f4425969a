/**
 * Whether the page on screen was left and is come back to: from a page below its own, as an entry's is below its
 * list's, or by the browser's "back". A list then shows what it showed; else it starts anew.
 */
export const isReturning = () => {
  const { back, forward } = (history.state ?? {}) as { back?: string | null; forward?: string | null }
  return !!forward || !!back?.startsWith(`${location.pathname}/`)
}
