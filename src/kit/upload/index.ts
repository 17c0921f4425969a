export { default as FileUpload } from './FileUpload.vue'
