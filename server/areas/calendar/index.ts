export { isAdapted, noteAdapted } from './adapted'
export { editableEvent, eventInForce } from './calEvents'
export { planMeals, takeMealsOff } from './nutritionEvents'
export { keepResults } from './results'
