/**
 * Creates a cache for results that take time. Requests for the same key share one result. Keeps the latest `maxSize`
 * results. Failures are not cached.
 */
export function createCache<T>(maxSize: number) {
  const results = new Map<string, Promise<T>>()
  return (key: string, make: () => Promise<T>) => {
    const known = results.get(key)
    if (known) return known
    const result = make()
    results.set(key, result)
    result.catch(() => results.delete(key))
    if (results.size > maxSize) results.delete(results.keys().next().value!)
    return result
  }
}
