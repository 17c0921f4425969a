import {
  getCurrentInstance,
  hasInjectionContext,
  inject,
  onScopeDispose,
  provide,
  shallowReactive,
  type InjectionKey,
} from 'vue'

/** What the inputs below a form tell it about themselves. */
export const gathering = <Told>(name: string) => {
  const KEY: InjectionKey<Set<Told>> = Symbol(name)
  const gathered = new WeakMap<object, Set<Told>>()
  return {
    /** All forms of one component hear the same. */
    gather() {
      const instance = getCurrentInstance()
      const told = (instance && gathered.get(instance)) ?? shallowReactive(new Set<Told>())
      if (instance) {
        gathered.set(instance, told)
        provide(KEY, told)
      }
      return told
    },
    tell(one: Told, others?: Set<Told>) {
      const told = hasInjectionContext() ? inject(KEY, others) : others
      told?.add(one)
      onScopeDispose(() => told?.delete(one))
    },
  }
}
