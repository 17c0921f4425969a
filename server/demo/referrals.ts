import { db } from '../store/store'
import { daysFromNow, PROFESSIONAL } from './core'

const REFERRED: [name: string, business: string, status?: string][] = [
  ['Sergio', 'IBÁÑEZ TRAINING', 'active'],
  ['María de los Ángeles', 'FERNÁNDEZ DE LA TORRE NUTRICIÓN Y BIENESTAR', 'active'],
  ['Paula', 'PAULA EN FORMA', 'canceled'],
  ['', 'NORTE FUNCIONAL'],
]

/** Writes trainers who have signed up with the code of the sample trainer. One has not entered a name yet. */
export function writeReferrals() {
  const promoCode = db.Professionals.findOne(PROFESSIONAL)!.personalData!.referralCode
  REFERRED.forEach(([name, business, status], index) =>
    db.Professionals.insert({
      _id: `sampleReferred${index + 1}`,
      createdAt: daysFromNow(-20 - 20 * index),
      personalData: { ...(name && { name }), business, referralCode: `AMIGO${index + 1}` },
      subscriptionData: { promoCode, ...(status && { status }) },
    }),
  )
}
