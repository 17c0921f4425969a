import { createField } from '@/kit/forms'
import ServicesPicker from './ServicesPicker.vue'

export const ServicesField = createField(ServicesPicker)
