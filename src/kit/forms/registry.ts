import {
  getCurrentInstance,
  hasInjectionContext,
  inject,
  onScopeDispose,
  provide,
  shallowReactive,
  type InjectionKey,
} from 'vue'

/**
 * Lets components register something with the form or dialog around them, such as an error or a question. The form or
 * dialog calls `collect`, which returns the registered entries, and each component inside calls `register`. An entry is
 * removed when its component is unmounted.
 */
export const createRegistry = <Entry>(name: string) => {
  const KEY: InjectionKey<Set<Entry>> = Symbol(name)
  const entriesByComponent = new WeakMap<object, Set<Entry>>()
  return {
    /**
     * Returns the entries that the components inside have registered. Several forms in one component get the same
     * entries, because a component can provide only one set.
     */
    collect() {
      const instance = getCurrentInstance()
      const entries = (instance && entriesByComponent.get(instance)) ?? shallowReactive(new Set<Entry>())
      if (instance) {
        entriesByComponent.set(instance, entries)
        provide(KEY, entries)
      }
      return entries
    },
    /** `fallback` gets the entry if no component around the calling component has called `collect`. */
    register(one: Entry, fallback?: Set<Entry>) {
      const entries = hasInjectionContext() ? inject(KEY, fallback) : fallback
      entries?.add(one)
      onScopeDispose(() => entries?.delete(one))
    },
  }
}
