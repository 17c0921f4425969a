import { t } from '@/i18n'

/** The stored words for what a client receives. */
export const TRAINING = 'Entrenamiento'
export const NUTRITION = 'Nutrición'
export const NO_SERVICE = 'No especificado'

const TEXTS: Record<string, string> = {
  [TRAINING]: 'modals.editclientprofile.TRAINNING',
  [NUTRITION]: 'generalwords.NUTRY',
  [NO_SERVICE]: 'modals.editclientprofile.NOSPECIFIED',
}

export const serviceNames = (services: readonly string[]) =>
  services.flatMap(service => (TEXTS[service] ? t(TEXTS[service]) : [])).join(', ')
