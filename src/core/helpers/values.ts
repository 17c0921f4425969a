import type { Professional } from '@/both/contract/core'
import { settings } from '@/core/settings'

export const isValidDate = ({ date }: { date?: Date | string | null }) =>
  !!date && !Number.isNaN(new Date(date).getTime())

/** The ending of the addresses under which a professional's public pages stand. */
export const selectProfessionalDomain = (professional?: Pick<Professional, 'personalData'>) =>
  professional && (professional.personalData?.domain || settings.defaultDomain)
