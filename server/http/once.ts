/**
 * Creates a cache for results that take time. Requests for the same key share one result. Keeps the latest `most`
 * results, and no failed ones.
 */
export function onceFor<T>(most: number) {
  const made = new Map<string, Promise<T>>()
  return (key: string, make: () => Promise<T>) => {
    const known = made.get(key)
    if (known) return known
    const making = make()
    made.set(key, making)
    making.catch(() => made.delete(key))
    if (made.size > most) made.delete(made.keys().next().value!)
    return making
  }
}
