/**
 * Keeps objects by key, so that several readers can share them. An object is removed when it is no longer used
 * anywhere.
 */
export class Shared<V extends object> {
  private readonly references = new Map<string, WeakRef<V>>()
  private readonly registry = new FinalizationRegistry<string>(key => {
    // A new object may have been created for this key after the old one was garbage-collected.
    if (!this.get(key)) this.references.delete(key)
  })

  get(key: string) {
    return this.references.get(key)?.deref()
  }

  /** Returns the object for a key. Creates it with `make` if there is none. */
  getOrCreate(key: string, make: () => V) {
    const existing = this.get(key)
    if (existing) return existing
    const made = make()
    this.references.set(key, new WeakRef(made))
    this.registry.register(made, key)
    return made
  }

  all() {
    return [...this.references.values()].flatMap(reference => reference.deref() ?? [])
  }

  get size() {
    return this.references.size
  }
}
