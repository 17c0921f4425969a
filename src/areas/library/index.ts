export { default as ItemButtons } from './itemButtons.vue'
export { default as ListHeader } from './listHeader.vue'
export { useItemForm } from './itemForm'
export { useShownItem, type OpenedItem } from './shownItem'
