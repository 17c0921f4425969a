import type { Client } from '@/both/contract/clients'
import type { Receipt } from '@/both/contract/payments'
import type { Plan } from '@/both/contract/products'
import { inCents } from '@/both/planCharges'
import { createAccount } from '../areas/accounts/accounts'
import { confirmAddress } from '../areas/accounts/emailConfirmation'
import type { PasswordHash } from '../areas/accounts/passwords'
import { payOut, refundCardPayment, takeCardPayment } from '../areas/payments/ledger'
import { db } from '../store/store'
import { ACCOUNTS, CARD_ACCOUNT, CLIENT, clientId, daysFromNow, PROFESSIONAL } from './core'
import { writeDemoClients } from '../areas/accounts/exampleClients'
import { people } from './people'

interface Payment {
  client: string
  customer: string
  amount: number
  product: Plan
  plan: string
  at: Date
  outcome: 'succeeded' | 'pending'
  isFirst: boolean
}

const DAY = 24 * 3_600_000

/** Returns all payments for a client's plan since the client was added. Some clients' last payment is still pending. */
function paymentsOf({ _id, createdAt, subscriptionData }: Client, index: number): Payment[] {
  const { stripeCustomer: customer, plan_name: name, current_period_end: end } = subscriptionData
  const plan = db.SubscriptionPlans.findOne({ owner: PROFESSIONAL, name: name ?? '' })
  if (!customer || !plan || !end) return []
  const period = Number(plan.frecuency) * 30 * DAY
  const count = Math.max(1, Math.trunc((+end - +createdAt!) / period))
  return Array.from({ length: count }, (_, payment) => ({
    client: _id,
    customer,
    amount: inCents(plan.price),
    product: plan,
    plan: plan._id,
    isFirst: payment === 0,
    at: new Date(Math.min(+end - (count - payment) * period, Date.now()) - index * 11 * 60_000),
    outcome: payment === count - 1 && index % 11 === 3 ? 'pending' : 'succeeded',
  }))
}

/**
 * Writes the card payments of all clients. They are sorted by time, because invoices are numbered as they are written.
 */
function writeCardPayments() {
  db.CardAccounts.insert({
    _id: CARD_ACCOUNT,
    email: ACCOUNTS.professional,
    createdAt: daysFromNow(-600),
  })
  const payments = db.Clients.find({}, { limit: people.length }).flatMap(paymentsOf)
  const invoicesOfClient: string[] = []
  for (const { client, isFirst, ...payment } of payments.toSorted((one, other) => +one.at - +other.at)) {
    const description = isFirst ? 'Subscription creation' : 'Subscription update'
    const common = { account: CARD_ACCOUNT, currency: 'eur', description } as const
    const invoice = takeCardPayment({ ...common, ...payment })
    if (client === CLIENT) invoicesOfClient.push(invoice)
  }
  const refunded = db.CardInvoices.findOne(invoicesOfClient.at(-4)!)!
  refundCardPayment(CARD_ACCOUNT, refunded._id, refunded.total, daysFromNow(-50))
  refundCardPayment(CARD_ACCOUNT, invoicesOfClient.at(-3)!, 1500, daysFromNow(-20))
  db.CardInvoices.change(invoicesOfClient.at(-6)!, invoice => (invoice.status = 'void'))
  for (let week = 60; week >= 0; week--) payOut(CARD_ACCOUNT, daysFromNow(-7 * week - 1))
}

/** Writes a second business, which uses several tax rates. */
function writeStudio(hash: PasswordHash) {
  const account = 'acct_ribera'
  const rate = (name: string, percentage: number) => ({
    name,
    percentage,
    stripe_taxRate: `txr_${percentage}`,
  })
  const professionalId = db.Professionals.insert({
    _id: 'sampleStudio',
    userId: confirmAddress(createAccount(ACCOUNTS.studio, hash, 'professional', { language: 'es' })),
    createdAt: daysFromNow(-200),
    personalData: {
      name: 'Marta',
      surname: 'Ribera',
      email: ACCOUNTS.studio,
      phone: '+34 633 222 111',
      business: 'Ribera Nutrición',
      subdomain: 'ribera',
      referralCode: 'MARTA88',
      colorBackground: '#7c2d12',
      colorText: '#ffffff',
    },
    paymentsData: {
      stripe_user_id: account,
      stripeTax: [rate('IVA 21%', 21), rate('IVA reducido 10%', 10), rate('IVA superreducido 4%', 4)],
      maxActiveClients: 10,
    },
    preferences: { settings: { language: 'es' }, payments: { currency: 'eur', modifyTax: true } },
  })
  db.CardAccounts.insert({ _id: account, email: ACCOUNTS.studio, createdAt: daysFromNow(-190) })
  writeDemoClients(professionalId)
}

const SOLD = `Sesión presencial|1|45|21
Bono de 10 sesiones + valoración <inicial>|1|380.5|21
Camiseta técnica|2|19.99|21
Plan de nutrición|1|60|0
Masaje de descarga|1|35|21`
const LINES = SOLD.split('\n').map(line => {
  const [name, quantity, price, tax] = line.split('|') as [string, string, string, string]
  return { name, quantity, price, tax }
})
const METHODS = ['cash', 'transfer', 'bizum', 'bankCard', 'paypal']

function sampleReceipt(client: string, index: number): Omit<Receipt, '_id'> {
  const products = LINES.slice(index % 5, (index % 5) + (index % 4 === 3 ? 2 : 1))
  const disscount = index % 4 === 1 ? { name: 'Bienvenida', value: '10' } : { name: '', value: '' }
  const sum = products.reduce((total, { quantity, price }) => total + Number(quantity) * Number(price), 0)
  return {
    professionalId: PROFESSIONAL,
    clientId: client,
    products,
    disscount,
    currency: 'eur',
    date: daysFromNow(-9 * index - 1),
    payMethod: METHODS[index % METHODS.length]!,
    state: index % 3 === 0 ? 'pending' : 'payed',
    information: index % 5 === 2 ? 'Entregado en el estudio.' : '',
    total: Math.round(sum * (100 - Number(disscount.value))) / 100,
  }
}

/** Writes card payments and receipts. The sample client has more invoices than fit on one page of the list. */
export function writePayments(hash: PasswordHash) {
  writeCardPayments()
  writeStudio(hash)
  for (let index = 0; index < 12; index++) db.Receipts.insert(sampleReceipt(CLIENT, index))
  for (let index = 1; index < 12; index++) db.Receipts.insert(sampleReceipt(clientId(index), index))
}
