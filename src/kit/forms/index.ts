export { default as FormField } from './FormField.vue'
export { default as MultiSelectField } from './MultiSelectField.vue'
export { default as TextField } from './TextField.vue'
export { useForm } from './useForm'
