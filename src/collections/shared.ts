/** Keeps objects by key, so that several readers can share them. An object is removed when nobody holds it any more. */
export class Shared<V extends object> {
  private readonly references = new Map<string, WeakRef<V>>()
  private readonly forget = new FinalizationRegistry<string>(key => {
    // Another object may have been created for this key since.
    if (!this.get(key)) this.references.delete(key)
  })

  get(key: string) {
    return this.references.get(key)?.deref()
  }

  obtain(key: string, make: () => V) {
    const existing = this.get(key)
    if (existing) return existing
    const made = make()
    this.references.set(key, new WeakRef(made))
    this.forget.register(made, key)
    return made
  }

  all() {
    return [...this.references.values()].flatMap(reference => reference.deref() ?? [])
  }

  get size() {
    return this.references.size
  }
}
