import { computed, shallowRef, triggerRef, type ComputedRef } from 'vue'

/**
 * A result that effects can follow: they run again when it changes. It exists as long as an effect uses it, because the
 * effect holds a reference to it.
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
