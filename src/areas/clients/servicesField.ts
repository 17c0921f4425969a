import { fieldOf } from '@/kit/forms'
import ServicesPicker from './ServicesPicker.vue'

export const ServicesField = fieldOf(ServicesPicker)
