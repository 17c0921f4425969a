import { computed, ref, shallowRef, watch } from 'vue'
import type { Invoice } from '@/both/contract/payments'
import { Clients } from '@/collections'
import { formatCents } from '@/core/helpers/money'
import { retryWhenOnline } from '@/kit/messages'
import { callQuietly } from '@/core/connection'
import { business } from '@/core/whoAmI'
import { t } from '@/i18n'
import { clientNameAndEmailByStripeCustomer } from './cardWords'

/** The amount that can still be refunded, in cents. */
export const refundableCents = ({ total, post_payment_credit_notes_amount }: Invoice) =>
  total - post_payment_credit_notes_amount

/** The paid amount and, if there was a refund, the refunded amount. */
export const amountText = ({ total, currency, post_payment_credit_notes_amount: refunded }: Invoice) =>
  refunded
    ? `${formatCents(total, currency)} -- ${formatCents(refunded, currency)} ${t('payments.general.REFUNDED')}`
    : formatCents(total, currency)

/** Formats the name and email of a payer as "Name (email)". */
export const payerText = (name: string, email: string) =>
  [name, email && `(${email})`].filter(Boolean).join(' ')

export const payerOf = ({ customer, customer_name: name, customer_email: email }: Invoice) =>
  clientNameAndEmailByStripeCustomer(customer) ?? payerText(name, email)

/** Increased after every refund. The lists of the payment account watch this number, and load again when it changes. */
export const reloadCount = ref(0)
/** Loads all visible lists of payments again. */
export const reloadTableInvoices = () => void reloadCount.value++

/** Loads the invoices of a client, or of the whole payment account, page by page. */
export const useInvoices = (clientId: () => string | undefined) => {
  /** The invoices of the current page. Undefined until the first page is loaded. */
  const stripeInvoicesList = shallowRef<readonly Invoice[]>()
  const stripeInvoicesHasMore = ref(false)
  /** The index of the current page. 0 is the page with the newest invoices. */
  const stripeInvoicesPageCounter = ref(0)
  const search = ref('')
  const error = shallowRef<unknown>()
  let lastRequest = 0

  const client = computed(() => Clients.findOne({ _id: clientId() ?? null }))
  const isLoaded = computed(() => !!business.value && (!clientId() || !!client.value))
  const stripeCustomer = computed(() => client.value?.subscriptionData.stripeCustomer)
  const stripe_user_id = computed(() => business.value?.paymentsData?.stripe_user_id)

  const show = (page: { data: readonly Invoice[]; has_more: boolean }, counter: number) => {
    stripeInvoicesList.value = page.data
    stripeInvoicesHasMore.value = page.has_more
    stripeInvoicesPageCounter.value = counter
  }

  const load = async (counter: number, item: string | false = false, loadNewer = false) => {
    const request = ++lastRequest
    const pageArgs = {
      item,
      loadNewer,
      has_more: !!item && stripeInvoicesHasMore.value,
      search: search.value,
    }
    const accountAndCustomer = { stripe_user_id: stripe_user_id.value, stripeCustomer: stripeCustomer.value }
    error.value = undefined
    try {
      const page = await callQuietly('stripeInvoicesList', { ...pageArgs, ...accountAndCustomer })
      if (request === lastRequest) show(page, counter)
    } catch (reason) {
      if (request !== lastRequest) return
      const retry = () => request === lastRequest && load(counter, item, loadNewer)
      if (stripeInvoicesList.value) retryWhenOnline(reason, retry)
      else error.value = reason
    }
  }

  const loadNewest = async () => {
    if (!isLoaded.value) return
    if (stripe_user_id.value && (!clientId() || stripeCustomer.value)) return load(0)
    lastRequest++
    show({ data: [], has_more: false }, 0)
  }
  const loadOlder = () => load(stripeInvoicesPageCounter.value + 1, stripeInvoicesList.value?.at(-1)?.id)
  const loadNewer = () => load(stripeInvoicesPageCounter.value - 1, stripeInvoicesList.value?.[0]?.id, true)

  watch([isLoaded, stripe_user_id, stripeCustomer, search, reloadCount], loadNewest, { immediate: true })

  return {
    stripeInvoicesList,
    stripeInvoicesHasMore,
    stripeInvoicesPageCounter,
    search,
    error,
    loadNewest,
    loadOlder,
    loadNewer,
  }
}
