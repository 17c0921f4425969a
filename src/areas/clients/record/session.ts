import { sessionKey } from '@/core/session'

/** The part of the record on show; none stands for the profile. */
export const clientInformationSection = sessionKey<'plansProducts' | 'pays'>('clientInformationSection')
