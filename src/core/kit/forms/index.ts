export { default as FormField } from './FormField.vue'
export { useForm } from './useForm'
