/**
 * Values that the pages for visitors pass on to each other, from the sign-up to the payment. A reload of the page
 * deletes them.
 */
import type { Plan } from '@/both/contract/products'
import type { SignUpAnswers } from '@/both/signUp'
import { sessionKey } from '@/core/session'

/** The plan in the link that the visitor has opened. */
export const product = sessionKey<Plan>('product')

/**
 * The visitor's answers in the sign-up form. Once the server has created the client, only email and language are kept.
 */
export const formCompleted = sessionKey<SignUpAnswers | Pick<SignUpAnswers, 'email' | 'lang'>>(
  'formCompleted',
)

/**
 * The answers that the payment page sends to the server. Undefined if the visitor has not filled in the sign-up form.
 */
export const answersToHandOver = () => {
  const answers = formCompleted.value
  return answers && 'idSession' in answers ? answers : undefined
}

/** Set when a plan was paid by card. The next page reports the purchase to the advertising pixels, once. */
export const planIsPaid = sessionKey<boolean>('planIsPaid')

/**
 * Whether a signed-in client has opened the payment page by a link. The button to cancel then leads to the dashboard.
 */
export const payLinkOrigin = sessionKey<boolean>('payLinkOrigin')

/** The email for the sign-in page, if the user has already typed it on another page. */
export const knownEmail = sessionKey<string>('knownEmail')
