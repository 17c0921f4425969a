import { computed, reactive, ref } from 'vue'
import type { Exercise } from '@/both/contract/exercises'
import type { WorkoutContent, WorkoutItem } from '@/both/contract/workouts'
import { idOfItem } from '@/both/workoutItems'
import { itemOfExercise } from '@/areas/exercises'
import {
  joinInSuperset,
  keyOfMember,
  moveItem,
  newBlock,
  newRest,
  removeItems,
  simplifyItems,
  splitSuperset,
} from './items'

type Items = readonly WorkoutItem[]

const keysIn = (item: WorkoutItem) => [
  idOfItem(item),
  ...(item.type === 'superset' ? item.supersetExercises.map(member => keyOfMember(item, member)) : []),
]

/**
 * Manages the list of items in the workout editor: which items are selected, and all changes that the user can make to
 * the list.
 */
export const useItemList = (values: () => WorkoutContent) => {
  const selectedKeys = ref<string[]>([])
  /** The selected items that still exist. */
  const selected = computed(() => {
    const keys = values().exercises.flatMap(keysIn)
    return selectedKeys.value.filter(key => keys.includes(key))
  })
  const ids = computed(() => values().exercises.map(idOfItem))
  const selectedItems = computed(() =>
    values().exercises.filter(item => selected.value.includes(idOfItem(item))),
  )

  const change = (items: Items) => void (values().exercises = [...items])
  /** Changes the items and clears the selection. */
  const setItemsAndDeselect = (items: Items) => {
    change(items)
    selectedKeys.value = []
  }
  const items = () => values().exercises

  return reactive({
    selected,
    canJoin: computed(
      () =>
        selectedItems.value.length > 1 &&
        selectedItems.value.some(({ type }) => type === 'simple' || type === 'superset'),
    ),
    areAllSelected: computed(
      () => ids.value.length > 0 && ids.value.every(id => selected.value.includes(id)),
    ),
    select(key: string, isSelected: boolean) {
      selectedKeys.value = [...selected.value.filter(other => other !== key), ...(isSelected ? [key] : [])]
    },
    selectAll: (isSelected: boolean) => void (selectedKeys.value = isSelected ? ids.value : []),

    addExercise: (exercise: Exercise) => change([...items(), itemOfExercise(exercise, items())]),
    addRest: () => change([...items(), newRest(items())]),
    addBlock: () => change([...items(), newBlock(items())]),
    move: (id: string, by: 1 | -1) => change(moveItem(items(), id, by)),
    remove: (keys: readonly string[]) => change(removeItems(items(), keys)),
    removeSelected: () => setItemsAndDeselect(removeItems(items(), selected.value)),
    join: () => setItemsAndDeselect(joinInSuperset(items(), selected.value)),
    split: (id: string) => setItemsAndDeselect(splitSuperset(items(), id)),
    simplify: () => setItemsAndDeselect(simplifyItems(items())),
  })
}
export type ItemList = ReturnType<typeof useItemList>
