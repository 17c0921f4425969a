/**
 * An author can change an item while the owner of the team is reading it for approval. To prevent the owner from
 * approving unseen changes, this file remembers which version was shown, and each approval or rejection sends this
 * version. If there is a newer version, the server answers with the error `handedInAgain`.
 */
import { computed, ref, watch } from 'vue'
import { isSame } from '@/both/edits'
import type { ItemToValidate } from '@/both/contract/library'
import { ItemsToValidate } from '@/collections'
import { Refused } from '@/core/connection'

/**
 * The versions that the user has seen, by the id of the item. A version is identified by the date when the author
 * submitted it.
 */
const seenVersions = new Map<string, Date | null>()

/**
 * Returns the date of the version that the user has seen. If the user has not opened the item, returns the date of the
 * version in the list.
 */
export const seenVersion = ({ _id, handedInAt }: ItemToValidate) => {
  const opened = seenVersions.get(_id)
  return opened === undefined ? (handedInAt ?? null) : opened
}

export const isHandedInAgain = (error: unknown) => error instanceof Refused && error.code === 'handedInAgain'

/**
 * Makes sure that the owner of the team only approves or rejects the version on the screen. If the author has submitted
 * a newer version, the server refuses the approval or rejection, and `showNewest` is called.
 */
export const useReadVersion = (id: () => string | undefined, showNewest: () => void) => {
  const newest = computed(() => ItemsToValidate.findOne(id() ?? '')?.handedInAt ?? null)
  const isOutdated = ref(false)
  // After the server has refused an approval or a rejection, waits until the newer version is loaded, and shows it.
  watch([isOutdated, newest], () => {
    if (isOutdated.value && !isSame(newest.value, seenVersions.get(id()!))) showNewest()
  })
  return {
    /** Call this each time the page shows the stored item. */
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
