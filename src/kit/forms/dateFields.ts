import DatePicker from '../inputs/DatePicker.vue'
import DateRangePicker from '../inputs/DateRangePicker.vue'
import { createField } from './createField'

export const DateField = createField(DatePicker)
export const DateRangeField = createField(DateRangePicker)
