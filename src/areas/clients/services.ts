import { NO_SERVICE, NUTRITION, TRAINING } from '@/both/storedWords'
import { t, type TextKey } from '@/i18n'

const TEXTS: Record<string, TextKey> = {
  [TRAINING]: 'modals.editclientprofile.TRAINNING',
  [NUTRITION]: 'generalwords.NUTRY',
  [NO_SERVICE]: 'modals.editclientprofile.NOSPECIFIED',
}

export const serviceNames = (services: readonly string[]) =>
  services.flatMap(service => (TEXTS[service] ? t(TEXTS[service]) : [])).join(', ')
