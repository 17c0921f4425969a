import NumberTextInput from '../inputs/NumberTextInput.vue'
import EffortInput from '../inputs/EffortInput.vue'
import LongTextInput from '../inputs/LongTextInput.vue'
import NumberInput from '../inputs/NumberInput.vue'
import PasswordInput from '../inputs/PasswordInput.vue'
import RadioGroup from '../inputs/RadioGroup.vue'
import SelectInput from '../inputs/SelectInput.vue'
import TextInput from '../inputs/TextInput.vue'
import TimeInput from '../inputs/TimeInput.vue'
import { createField } from './createField'

export const TextField = createField(TextInput)
export const LongTextField = createField(LongTextInput)
export const NumberField = createField(NumberInput)
/** For numbers that are stored as text. */
export const NumberTextField = createField(NumberTextInput)
export const PasswordField = createField(PasswordInput)
export const TimeField = createField(TimeInput)
/** For short lists of options. `SearchSelectField` is for long lists. */
export const SelectField = createField(SelectInput)
export const RadioField = createField(RadioGroup)
/** How hard the training was. Undefined until the user chooses a value. */
export const EffortField = createField(EffortInput)
