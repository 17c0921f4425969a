import { getCurrentInstance, inject, onScopeDispose, provide, shallowReactive, type InjectionKey } from 'vue'

type Fault = () => boolean
const FAULTS: InjectionKey<Set<Fault>> = Symbol('faults')

/**
 * For whoever saves what the inputs below hold: tells whether one of them shows an error of its own. What was typed
 * there is not what would be saved.
 */
export const useFaults = () => {
  const faults = shallowReactive(new Set<Fault>())
  if (getCurrentInstance()) provide(FAULTS, faults)
  return () => [...faults].some(isWrong => isWrong())
}

/** For an input that cannot take what was typed, and says so itself: as long as `isWrong`, nothing is saved. */
export const useFault = (isWrong: Fault) => {
  const faults = inject(FAULTS, undefined)
  faults?.add(isWrong)
  onScopeDispose(() => faults?.delete(isWrong))
}
