import type { Plan } from '@/both/contract/products'
import type { SignUpAnswers } from '@/both/signUp'
import { sessionKey } from '@/core/session'

// Values that the pages for visitors pass on, from the sign-up to the payment. They are lost when the page is reloaded.

/** The plan in the link that the visitor has opened. */
export const product = sessionKey<Plan>('product')

/** All answers of the sign-up, until the payment. Once the client exists, only the email and the language are kept. */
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
 * Whether a signed-in client came to the payment by a link. Cancelling then leads to the dashboard, not to the link.
 */
export const payLinkOrigin = sessionKey<boolean>('payLinkOrigin')

/** The email for the next sign-in, if the user has already typed it elsewhere. Only the password is missing then. */
export const knownEmail = sessionKey<string>('knownEmail')
