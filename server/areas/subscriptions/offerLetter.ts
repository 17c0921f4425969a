import type { Client } from '@/both/contract/clients'
import type { Plan } from '@/both/contract/products'
import { asSpoken, businessName, languageOf } from '@/both/people'
import { sendLetter } from '../../mails/letter'
import { db } from '../../store/store'

/** Tells a client of a plan that waits in the app. */
export function offerPlan({ personalData, subscriptionData }: Client, { name: plan }: Plan) {
  const owner = db.Professionals.findOne(subscriptionData.professionalId)!
  const business = businessName(owner)
  const { email, name } = personalData
  if (!email) return
  sendLetter(
    email,
    languageOf(owner),
    {
      es: {
        subject: `${business} te ofrece un plan`,
        title: `¡Hola, ${asSpoken(name)}!`,
        paragraphs: [
          `${business} ha pensado en ti para el plan «${plan}».`,
          'Míralo y contrátalo en la app.',
        ],
        button: { label: 'Ver el plan', path: '/planes' },
      },
      en: {
        subject: `${business} offers you a plan`,
        title: `Hello, ${asSpoken(name)}!`,
        paragraphs: [
          `${business} would like you to take the plan “${plan}”.`,
          'See it and take it in the app.',
        ],
        button: { label: 'See the plan', path: '/planes' },
      },
    },
    owner,
  )
}
