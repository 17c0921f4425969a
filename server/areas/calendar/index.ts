export { hasSameWords, isAdapted, noteAdapted } from './adapted'
export { editableEvent, eventInForce } from './calEvents'
export { planMeals, renameMeals, takeMealsOff } from './nutritionEvents'
export { keepResults } from './results'
