import { computed, shallowRef, triggerRef, type ComputedRef } from 'vue'

/**
 * A value that Vue effects can read. The effects run again when the value changes. Only the effects keep a reference to
 * the value, so that it is garbage-collected after the last effect has ended.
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
