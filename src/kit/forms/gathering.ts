import { getCurrentInstance, inject, onScopeDispose, provide, shallowReactive, type InjectionKey } from 'vue'

/** What the inputs below a form tell it about themselves. */
export const gathering = <Told>(name: string) => {
  const KEY: InjectionKey<Set<Told>> = Symbol(name)
  return {
    gather() {
      const told = shallowReactive(new Set<Told>())
      if (getCurrentInstance()) provide(KEY, told)
      return told
    },
    tell(one: Told) {
      const told = inject(KEY, undefined)
      told?.add(one)
      onScopeDispose(() => told?.delete(one))
    },
  }
}
