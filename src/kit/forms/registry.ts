import {
  getCurrentInstance,
  hasInjectionContext,
  inject,
  onScopeDispose,
  provide,
  shallowReactive,
  type InjectionKey,
} from 'vue'

/** Lets the inputs inside a form register something with it: the form calls `collect`, and each input `register`. */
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
    register(one: Told, others?: Set<Told>) {
      const told = hasInjectionContext() ? inject(KEY, others) : others
      told?.add(one)
      onScopeDispose(() => told?.delete(one))
    },
  }
}
