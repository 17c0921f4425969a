export { editableEvent, findEvent, permitEditing } from './calEvents'
export { editEvent } from './editEvent'
export { planMeals, renameMeals, removeMeals } from './nutritionEvents'
