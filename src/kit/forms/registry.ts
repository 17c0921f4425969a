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
export const createRegistry = <Told>(name: string) => {
  const KEY: InjectionKey<Set<Told>> = Symbol(name)
  const gathered = new WeakMap<object, Set<Told>>()
  return {
    /** Several forms in one component share one set, because a component can provide only one. */
    collect() {
      const instance = getCurrentInstance()
      const told = (instance && gathered.get(instance)) ?? shallowReactive(new Set<Told>())
      if (instance) {
        gathered.set(instance, told)
        provide(KEY, told)
      }
      return told
    },
    /** `others` gets the entry if no component around this one has called `collect`. */
    register(one: Told, others?: Set<Told>) {
      const told = hasInjectionContext() ? inject(KEY, others) : others
      told?.add(one)
      onScopeDispose(() => told?.delete(one))
    },
  }
}
