import type { Addon, Plan } from '@/both/contract/products'
import type { SignUpAnswers } from '@/both/signUp'
import { signUpRecord } from '@/both/newClientRecord'
import { call, callQuietly } from '@/core/connection'
import { go, router } from '@/core/routing'
import { formCompleted, payLinkOrigin } from '@/core/signUpKeys'
import { client } from '@/core/whoAmI'
import { showSuccess } from '@/kit/messages'
import { t } from '@/i18n'
import { forgetDraft } from './draft'
import type { SignUpLink } from './signUpLink'
import { textIn } from './query'

const saveClient = async ({ professional, isInvited, tags }: SignUpLink, answers: SignUpAnswers) => {
  const record = signUpRecord(answers, tags)
  const [{ _id: professionalId }, { email }] = [professional.value!, answers]
  if (isInvited.value) {
    await call('updateClientSignup', client.value!._id, record, professionalId, email, 'client')
    return 'dashboardClient'
  }
  await callQuietly('userSignup', email, answers.password!)
  await call('createClient', record, professionalId, email, 'client')
  return 'checkoutCompleted'
}

/** Returns the language parameter of this page, so that the next page opens in the same language. */
const queryToKeep = () => {
  const lang = textIn(router.currentRoute.value.query, 'lang')
  return lang ? { lang } : undefined
}

/**
 * Finishes the sign-up after the last step. If a new client buys a product, the payment page creates the account.
 * Otherwise, the account is created here. Invited clients already have an account, so only their answers are saved.
 * If the trainer has deleted the `product` meanwhile, the payment page says that the link does not work.
 */
export const finishSignUp = async (link: SignUpLink, answers: SignUpAnswers, product?: Plan | Addon) => {
  const { subdomain, isInvited } = link
  const query = queryToKeep()
  const pay = (sold: Plan | Addon) =>
    'owner' in sold
      ? go('checkoutPay', { subdomain }, { product: sold._id, ...query })
      : go('checkoutPayAddon', { subdomain }, { addon: sold._id, ...query })
  if (product && !isInvited.value) {
    formCompleted.set(answers)
    return pay(product)
  }
  const next = await saveClient(link, answers)
  forgetDraft()
  if (product) {
    payLinkOrigin.set(true)
    return pay(product)
  }
  formCompleted.set({ email: answers.email, lang: answers.lang })
  showSuccess(t('clients.clientside.swal.CONGRAT'), t('clients.clientside.swal.ACCOUNTCREATED'))
  await (next === 'dashboardClient' ? go(next) : go(next, { subdomain }, queryToKeep()))
}
