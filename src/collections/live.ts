import { computed, shallowRef, triggerRef, type ComputedRef } from 'vue'

/**
 * A value that Vue effects can read: they run again when it changes. Only the effects hold a reference to it, so that
 * it is garbage-collected when the last of them ends.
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

  trigger() {
    triggerRef(this.changed)
  }
}
