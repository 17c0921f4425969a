export { default as ItemButtons } from './itemButtons.vue'
export { useItemForm } from './itemForm'
export { useShownItem, type OpenedItem } from './shownItem'
