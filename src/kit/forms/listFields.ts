import MultiSelect from '../inputs/MultiSelect.vue'
import SearchSelect from '../inputs/SearchSelect.vue'
import TagInput from '../inputs/TagInput.vue'
import { fieldOf } from './fieldOf'

// Apart from the plain fields, since they weigh more and many pages do without them.

export const SearchSelectField = fieldOf(SearchSelect)
export const MultiSelectField = fieldOf(MultiSelect)
/** Words of one's own. */
export const TagField = fieldOf(TagInput)
