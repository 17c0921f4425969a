import { computed } from 'vue'
import { mayEditItem, type Owned } from '@/both/libraryRules'
import { ItemsToValidate, type Collection } from '@/collections'
import { subscribe } from '@/core/connection'
import { needsApproval, professional } from '@/core/whoAmI'
import { useOpenedDocument } from '@/kit/forms'

export interface OpenedItem {
  /** Undefined for a new item. */
  readonly id?: string
  /** True if the owner checks a collaborator's item that waits for approval. */
  readonly validates?: boolean
}

/** Loads the item for its dialog. If a changed version waits for approval, its author continues with that version. */
export const useShownItem = <Item extends Owned & { _id: string; removed?: boolean }>(
  library: Collection<Item>,
  opened: () => OpenedItem,
) => {
  const id = computed(() => opened().id)
  const validates = computed(() => !!opened().validates)
  const mayWait = computed(() => validates.value || needsApproval.value)
  subscribe('allItemsToValidate', () => (mayWait.value ? [] : undefined))
  const waiting = computed(() =>
    id.value && mayWait.value
      ? (ItemsToValidate.findOne(id.value) as unknown as Item | undefined)
      : undefined,
  )
  /** Removed items may still be loaded, because clients can keep them. */
  const inLibrary = (itemId: string) => {
    const stored = library.findOne(itemId)
    return stored?.removed ? undefined : stored
  }
  const item = useOpenedDocument(
    () => id.value,
    itemId => waiting.value ?? (validates.value ? undefined : inLibrary(itemId)),
  )
  const mayEdit = computed(() => !item.value || mayEditItem(item.value, professional.value))
  return {
    id,
    item,
    validates,
    /** Stays true for an item that was opened from the approval queue, even after it has left the queue. */
    waits: computed(() => validates.value || !!waiting.value),
    mayEdit,
  }
}
