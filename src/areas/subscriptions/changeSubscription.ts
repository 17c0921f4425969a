/** The actions with which trainers and clients change a subscription. Most of them ask for confirmation first. */
import { hasEnded, hasNeverPaid, isUnpaid } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import type { NextPayment } from '@/both/contract/subscriptions'
import { call } from '@/core/connection'
import { copyText } from '@/kit/actions/copyText'
import { business, isRole } from '@/core/whoAmI'
import { t, type TextKey } from '@/i18n'
import { withQuestionWords, askAndDo, showSuccess } from '@/kit/messages'
import { lostCouponText, nextPaymentText } from './changeTexts'

type Payer = Pick<Client, '_id' | 'subscriptionData'>

const account = () => business.value?.paymentsData?.stripe_user_id

/** Returns the question to confirm before a subscription is canceled. */
const cancelQuestion = (subscription: Client['subscriptionData']): TextKey => {
  if (hasNeverPaid(subscription)) return 'clients.managesubs.FINISHUNPAID'
  if (isUnpaid(subscription)) return 'clients.managesubs.FINISHOWED'
  return subscription.status === 'trialing'
    ? 'clients.managesubs.FINISHTRIAL'
    : 'clients.managesubs.FINISHSUBS'
}

export const cancelAtPeriodEnd = ({ subscriptionData }: Payer) => {
  const isByClient = isRole('client')
  const canceller = t(isByClient ? 'payments.resume.CLIENTWORD' : 'clients.tableclients.TRAINER')
  // The client may pay in another window while the question is open.
  const ifUnpaid = hasNeverPaid(subscriptionData) ? 'ifUnpaid' : undefined
  return askAndDo({
    text: t(cancelQuestion(subscriptionData)),
    confirmLabel: t('clients.managesubs.YESCANCEL'),
    action: () =>
      call('stripeCancelSubscription', subscriptionData.stripeSubscription!, account(), canceller, ifUnpaid),
    success: ifUnpaid
      ? { title: t('clients.managesubs.FINISHEDUNPAID') }
      : {
          title: t('clients.managesubs.NOBACK'),
          // Before a planned archiving, only the trainer can keep the subscription.
          text: t(
            `clients.managesubs.${isByClient || subscriptionData.archivedAt ? 'TIMECHANGES' : 'BOTHMAYKEEP'}`,
          ),
        },
  })
}

/**
 * Continues a subscription that was canceled. If the coupon is no longer available, the user has to confirm the higher
 * price first.
 */
export const notCancelAtPeriodEnd = async ({ _id, subscriptionData }: Payer) => {
  const next = await call('returnNextPayment', _id, undefined)
  const continueSubscription = () =>
    call('stripeReactivateSubscription', subscriptionData.stripeSubscription!, account(), next.cents)
  const title = t('clients.managesubs.YESBACK')
  const text = nextPaymentText(subscriptionData, next)
  if (next.lostCoupon)
    return askAndDo({
      text: `${lostCouponText(next)} ${text}`,
      harmless: true,
      confirmLabel: t('clients.managesubs.NOCANCEL'),
      action: continueSubscription,
      success: { title },
    })
  await continueSubscription()
  showSuccess(title, text)
  return true
}

export const initiateService = ({ _id, subscriptionData }: Payer) =>
  askAndDo({
    text: t(`clients.managesubs.${hasNeverPaid(subscriptionData) ? 'INITUNPAID' : 'INITQUESTION'}`),
    harmless: true,
    confirmLabel: t('modals.newevent.YESINIT'),
    action: () => call('stripeInitiateService', _id, account()),
    success: { title: t('profactivate.PERFECT'), text: t('modals.newevent.INITPLANOK') },
  })

/** Changes the plan. Asks for confirmation only if the subscription has changed since the page showed the price. */
export const changePlan = (
  { _id, subscriptionData: { stripeSubscription } }: Payer,
  planId: string,
  shown: NextPayment,
) =>
  withQuestionWords(
    () => ({
      text: t('modals.modifysubscriptionplan.RENEWS'),
      confirmLabel: t('modals.modifysubscriptionplan.CHANGESELECTED'),
    }),
    () => call('stripeChangeToOtherSub', _id, stripeSubscription, planId, shown.cents),
  )

export const changeToGuest = ({ _id, subscriptionData: { stripeSubscription } }: Payer) =>
  askAndDo({
    text: t('clients.managesubs.AREYOUSURE'),
    textWithNews: t('clients.managesubs.AREYOUSURE'),
    confirmLabel: t('clients.managesubs.CHANGETOINVITE'),
    action: () => call('stripeChangeToGuest', _id, stripeSubscription),
    success: {
      title: t('clients.clientside.information.CORRECT'),
      text: t('clients.managesubs.CHANGECLIENT'),
    },
  })

/** Cancels the client's unpaid invoices. */
export const voidOpenInvoices = ({ _id, subscriptionData }: Payer) => {
  const continues = !hasEnded(subscriptionData)
  return askAndDo({
    title: t('clients.managesubs.VOIDQUESTION'),
    text: t(`clients.managesubs.${continues ? 'VOIDRUNNING' : 'VOIDTEXT'}`),
    confirmLabel: t('clients.managesubs.VOIDYES'),
    action: () => call('voidOpenInvoices', _id, continues),
    success: { title: t('clients.managesubs.VOIDED') },
  })
}

/** Copies the address of an invoice, so that the user can send the address to the person who will pay. */
export const copyUrlInvoice = (url: string) =>
  copyText(url, t('clients.managesubs.COPYURL'), t('payments.plans.COPYBYHAND'))
