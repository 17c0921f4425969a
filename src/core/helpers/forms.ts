import { sessionKey } from '@/core/session'

/** True while a professional runs a client's workout from the professional's side. */
export const completedByProfessional = sessionKey<boolean>('completedByProfessional')

export const selected = (a: unknown, b: unknown) => (a === b ? 'selected' : '')
export const checked = (a: unknown, b: unknown) => (a === b ? 'checked' : '')
export const showIfcompletedByProfessional = () => !!completedByProfessional.value
export const hideIfcompletedByProfessional = () => !completedByProfessional.value
