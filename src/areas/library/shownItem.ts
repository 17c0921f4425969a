import { computed } from 'vue'
import { mayEditItem, type Owned } from '@/both/libraryRules'
import { ItemsToValidate, type Collection } from '@/collections'
import { subscribe } from '@/core/connection'
import { needsApproval, professional } from '@/core/whoAmI'
import { useOpenedDocument } from '@/kit/forms'

export interface OpenedItem {
  /** Undefined for a new item. */
  readonly id?: string
  /** True if the owner of the team checks a collaborator's item that waits for approval. */
  readonly isForApproval?: boolean
}

/**
 * Returns the item for its dialog. If the user has changed the item and the changes wait for approval, returns the
 * changed version.
 */
export const useShownItem = <Item extends Owned & { _id: string; removed?: boolean }>(
  library: Collection<Item>,
  opened: () => OpenedItem,
) => {
  const id = computed(() => opened().id)
  const isForApproval = computed(() => !!opened().isForApproval)
  const mayWait = computed(() => isForApproval.value || needsApproval.value)
  subscribe('allItemsToValidate', () => (mayWait.value ? [] : undefined))
  const waiting = computed(() =>
    id.value && mayWait.value
      ? (ItemsToValidate.findOne(id.value) as unknown as Item | undefined)
      : undefined,
  )
  /**
   * Returns the item if it is still in the library. Items that were removed from the library may also be loaded,
   * because clients can keep them.
   */
  const inLibrary = (itemId: string) => {
    const stored = library.findOne(itemId)
    return stored?.removed ? undefined : stored
  }
  const item = useOpenedDocument(
    () => id.value,
    itemId => waiting.value ?? (isForApproval.value ? undefined : inLibrary(itemId)),
  )
  const mayEdit = computed(() => !item.value || mayEditItem(item.value, professional.value))
  return {
    id,
    item,
    isForApproval,
    /**
     * Whether the item waits for approval. If the dialog was opened from the approval queue, this stays true after the
     * approval.
     */
    waits: computed(() => isForApproval.value || !!waiting.value),
    mayEdit,
  }
}
