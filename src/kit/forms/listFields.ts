import MultiSelect from '../inputs/MultiSelect.vue'
import SearchSelect from '../inputs/SearchSelect.vue'
import TagInput from '../inputs/TagInput.vue'
import { createField } from './createField'

// These fields have their own file, because their code is large and many pages do not need it.

export const SearchSelectField = createField(SearchSelect)
export const MultiSelectField = createField(MultiSelect)
/** For tags, which the user can type or choose. */
export const TagField = createField(TagInput)
