/**
 * Whether the user has come back to this page: from a page below it, such as an entry of this list, or with the
 * browser's back button. A list then shows the same as before. Otherwise it starts from the beginning.
 */
export const isReturning = () => {
  const { back, forward } = (history.state ?? {}) as { back?: string | null; forward?: string | null }
  return !!forward || !!back?.startsWith(`${location.pathname}/`)
}
