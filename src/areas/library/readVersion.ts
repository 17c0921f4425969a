import { computed, ref, watch } from 'vue'
import { isSame } from '@/both/edits'
import type { ItemToValidate } from '@/both/contract/library'
import { ItemsToValidate } from '@/collections'
import { Refused } from '@/core/connection'

/** By the ids of what was opened: when the version that was shown had been handed in. */
const read = new Map<string, Date | null>()

/** Who has not opened it has read what the list tells. */
export const versionRead = ({ _id, handedInAt }: ItemToValidate) => {
  const opened = read.get(_id)
  return opened === undefined ? (handedInAt ?? null) : opened
}

export const isHandedInAgain = (error: unknown) => error instanceof Refused && error.code === 'handedInAgain'

/** Decides about the version on the page alone. If another one was handed in meanwhile, that is shown first. */
export const useReadVersion = (id: () => string | undefined, showNewest: () => void) => {
  const newest = computed(() => ItemsToValidate.findOne(id() ?? '')?.handedInAt ?? null)
  const isOutdated = ref(false)
  // The news of a change may come after the refusal that speaks of it.
  watch([isOutdated, newest], () => {
    if (isOutdated.value && !isSame(newest.value, read.get(id()!))) showNewest()
  })
  return {
    /** To be told whenever the page shows what is stored. */
    shown() {
      isOutdated.value = false
      if (id()) read.set(id()!, newest.value)
    },
    async decide<Result>(action: (version: Date | null) => Promise<Result>) {
      try {
        return await action(read.get(id()!) ?? null)
      } catch (error) {
        isOutdated.value = isHandedInAgain(error)
        throw error
      }
    },
  }
}
