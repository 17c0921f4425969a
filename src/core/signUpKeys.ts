import type { Plan } from '@/both/contract/products'
import type { SignUpAnswers } from '@/both/signUp'
import { sessionKey } from '@/core/session'

// What the pages for visitors hand to each other, from the sign-up to the payment. None of it outlives a reload.

/** The plan of the link by which a visitor has come. */
export const product = sessionKey<Plan>('product')

/** All answers on the way to a payment; once the client exists, the e-mail and the language alone. */
export const formCompleted = sessionKey<SignUpAnswers | Pick<SignUpAnswers, 'email' | 'lang'>>(
  'formCompleted',
)

/** What a card checkout hands to the server; nothing when the sign-up was not gone through. */
export const answersToHandOver = () => {
  const answers = formCompleted.value
  return answers && 'idSession' in answers ? answers : undefined
}

/** Set by the card checkout once a plan is paid for: the page that follows tells it to the ad pixels, once. */
export const planIsPaid = sessionKey<boolean>('planIsPaid')

/** A client who is signed in was sent to pay. */
export const payLinkOrigin = sessionKey<boolean>('payLinkOrigin')

/** Whoever signs in next has just shown it elsewhere, and types only the password. */
export const knownEmail = sessionKey<string>('knownEmail')
