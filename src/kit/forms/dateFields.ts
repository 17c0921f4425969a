import DatePicker from '../inputs/DatePicker.vue'
import DateRangePicker from '../inputs/DateRangePicker.vue'
import { fieldOf } from './fieldOf'

export const DateField = fieldOf(DatePicker)
export const DateRangeField = fieldOf(DateRangePicker)
