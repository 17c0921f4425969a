import { fieldOf } from '@/kit/forms'
import ServicesPicker from './servicesPicker.vue'

export const ServicesField = fieldOf(ServicesPicker)
