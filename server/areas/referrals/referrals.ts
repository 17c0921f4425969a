import type { Professional } from '@/both/contract/core'
import type { Referred } from '@/both/contract/referrals'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { selectFields } from '../../rights/readable'
import { refuse } from '../../rights/refuse'
import { ownerOnly } from '../../rights/rights'
import { db } from '../../store/store'

/** Includes the name of the business: professionals who have not finished the onboarding have no other name. */
const NAMES = selectFields(['personalData.name', 'personalData.business'])
const STATUS = selectFields(['subscriptionData.status'])

const NEWEST_FIRST = { sort: { createdAt: -1 } } as const
const referredBy = (code: string) => ({ 'subscriptionData.promoCode': code.toUpperCase() })
const isActive = ({ subscriptionData }: Professional) => subscriptionData?.status === 'active'

const toReferred = (professional: Professional): Referred => {
  const { name, business } = professional.personalData ?? {}
  return {
    _id: professional._id,
    personalData: { name: name || business || '' },
    subscriptionData: isActive(professional) ? { status: 'active' } : {},
  }
}

export const methods = defineMethods({
  getPtsReferrals(caller, { code }) {
    if (ownerOnly(caller).personalData?.referralCode !== code) refuse('notAllowed')
    return db.Professionals.find(referredBy(code), NEWEST_FIRST).map(toReferred)
  },
  professionalClientsReferral: (_caller, code) =>
    db.Professionals.find(referredBy(code), STATUS).map(one => ({ _id: one._id, active: isActive(one) })),
})

export const publications = definePublications({
  referralProfessionals(_caller, code) {
    const found = db.Professionals.find(referredBy(code), { ...NAMES, ...NEWEST_FIRST }).map(toReferred)
    return { Professionals: found.map(({ _id, personalData }) => ({ _id, personalData })) }
  },
})
