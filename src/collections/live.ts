import { computed, shallowRef, triggerRef, type ComputedRef } from 'vue'

/**
 * An answer that effects follow: they run again when it has become another one. It lives as long as an effect
 * depends on it, since effects hold on to what they have read.
 */
export class Live<T> {
  private readonly changed = shallowRef()
  private readonly answer: ComputedRef<T>

  constructor(find: (before: T | undefined) => T) {
    this.answer = computed(before => {
      void this.changed.value
      return find(before)
    })
  }

  read() {
    return this.answer.value
  }

  wake() {
    triggerRef(this.changed)
  }
}
