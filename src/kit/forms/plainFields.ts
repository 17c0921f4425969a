import FigureInput from '../inputs/FigureInput.vue'
import EffortInput from '../inputs/EffortInput.vue'
import LongTextInput from '../inputs/LongTextInput.vue'
import NumberInput from '../inputs/NumberInput.vue'
import PasswordInput from '../inputs/PasswordInput.vue'
import RadioGroup from '../inputs/RadioGroup.vue'
import SelectInput from '../inputs/SelectInput.vue'
import TextInput from '../inputs/TextInput.vue'
import TimeInput from '../inputs/TimeInput.vue'
import { fieldOf } from './fieldOf'

export const TextField = fieldOf(TextInput)
export const LongTextField = fieldOf(LongTextInput)
export const NumberField = fieldOf(NumberInput)
/** A number that is kept as text. */
export const FigureField = fieldOf(FigureInput)
export const PasswordField = fieldOf(PasswordInput)
export const TimeField = fieldOf(TimeInput)
/** One of a few. */
export const SelectField = fieldOf(SelectInput)
export const RadioField = fieldOf(RadioGroup)
/** How hard something was; undefined until it is chosen. */
export const EffortField = fieldOf(EffortInput)
