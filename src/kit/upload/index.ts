export { default as FileUpload } from './FileUpload.vue'
export { photoFault } from './faults'
