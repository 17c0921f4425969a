/**
 * An author can change an item while the owner is reading it for approval. To prevent the owner from approving changes
 * unseen, this file remembers which version was shown. Each approval or rejection is sent with that version, and the
 * server refuses it with `handedInAgain` if there is a newer one.
 */
import { computed, ref, watch } from 'vue'
import { isSame } from '@/both/edits'
import type { ItemToValidate } from '@/both/contract/library'
import { ItemsToValidate } from '@/collections'
import { Refused } from '@/core/connection'

/**
 * The version of each opened item that the user has seen, by the item's id. A version is identified by the date when it
 * was handed in.
 */
const seenVersions = new Map<string, Date | null>()

/** Returns the version that the user has seen: the opened version, or the one in the list if none was opened. */
export const seenVersion = ({ _id, handedInAt }: ItemToValidate) => {
  const opened = seenVersions.get(_id)
  return opened === undefined ? (handedInAt ?? null) : opened
}

export const isHandedInAgain = (error: unknown) => error instanceof Refused && error.code === 'handedInAgain'

/**
 * Makes sure that the owner only approves or rejects the version on the screen. If the author has handed in a newer
 * version, the server refuses the decision, and `showNewest` is called to show that version.
 */
export const useReadVersion = (id: () => string | undefined, showNewest: () => void) => {
  const newest = computed(() => ItemsToValidate.findOne(id() ?? '')?.handedInAt ?? null)
  const isOutdated = ref(false)
  // The newer version may arrive after the server has refused the decision.
  watch([isOutdated, newest], () => {
    if (isOutdated.value && !isSame(newest.value, seenVersions.get(id()!))) showNewest()
  })
  return {
    /** Has to be called each time the page shows the stored item. */
    shown() {
      isOutdated.value = false
      if (id()) seenVersions.set(id()!, newest.value)
    },
    async decide<Result>(action: (version: Date | null) => Promise<Result>) {
      try {
        return await action(seenVersions.get(id()!) ?? null)
      } catch (error) {
        isOutdated.value = isHandedInAgain(error)
        throw error
      }
    },
  }
}
