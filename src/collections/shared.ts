/** Keeps by key what several readers share, for as long as one of them holds on to it. */
export class Shared<V extends object> {
  private readonly references = new Map<string, WeakRef<V>>()
  private readonly forget = new FinalizationRegistry<string>(key => {
    // It may have been made anew since.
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
