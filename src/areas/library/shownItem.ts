import { computed } from 'vue'
import { mayEditItem, type Owned } from '@/both/libraryRules'
import { ItemsToValidate, type Collection } from '@/collections'
import { subscribe } from '@/core/connection'
import { needsApproval, professional } from '@/core/whoAmI'
import { useOpened } from '@/kit/forms'

export interface OpenedItem {
  /** Without one it is a new item. */
  readonly id?: string
  /** The owner looks through what a collaborator has handed in. */
  readonly validates?: boolean
}

/** The item of a library in its dialog: who has changed one goes on from the version that waits for approval. */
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
  /** What clients still have stays at hand once it has left the library. */
  const inLibrary = (itemId: string) => {
    const stored = library.findOne(itemId)
    return stored?.removed ? undefined : stored
  }
  const item = useOpened(
    () => id.value,
    itemId => waiting.value ?? (validates.value ? undefined : inLibrary(itemId)),
  )
  const mayEdit = computed(() => !item.value || mayEditItem(item.value, professional.value))
  return {
    id,
    item,
    validates,
    /** What was handed in stays that, also when it has just left the queue. */
    waits: computed(() => validates.value || !!waiting.value),
    mayEdit,
  }
}
