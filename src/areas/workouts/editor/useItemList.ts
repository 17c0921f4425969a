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
  simplified,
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
  const ticked = ref<string[]>([])
  /** The selected items that still exist. */
  const selected = computed(() => {
    const keys = values().exercises.flatMap(keysIn)
    return ticked.value.filter(key => keys.includes(key))
  })
  const ids = computed(() => values().exercises.map(idOfItem))
  const selectedItems = computed(() =>
    values().exercises.filter(item => selected.value.includes(idOfItem(item))),
  )

  const change = (items: Items) => void (values().exercises = [...items])
  /** Changes the items and clears the selection. */
  const changeSelected = (items: Items) => {
    change(items)
    ticked.value = []
  }
  const now = () => values().exercises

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
      ticked.value = [...selected.value.filter(other => other !== key), ...(isSelected ? [key] : [])]
    },
    selectAll: (isSelected: boolean) => void (ticked.value = isSelected ? ids.value : []),

    addExercise: (exercise: Exercise) => change([...now(), itemOfExercise(exercise, now())]),
    addRest: () => change([...now(), newRest(now())]),
    addBlock: () => change([...now(), newBlock(now())]),
    move: (id: string, by: 1 | -1) => change(moveItem(now(), id, by)),
    remove: (keys: readonly string[]) => change(removeItems(now(), keys)),
    removeSelected: () => changeSelected(removeItems(now(), selected.value)),
    join: () => changeSelected(joinInSuperset(now(), selected.value)),
    split: (id: string) => changeSelected(splitSuperset(now(), id)),
    simplify: () => changeSelected(simplified(now())),
  })
}
export type ItemList = ReturnType<typeof useItemList>
