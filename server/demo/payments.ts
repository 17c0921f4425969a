import type { Client } from '@/both/contract/clients'
import type { Receipt } from '@/both/contract/payments'
import { createAccount } from '../areas/accounts/accounts'
import type { PasswordHash } from '../areas/accounts/passwords'
import { payOut, refundCardPayment, takeCardPayment } from '../areas/payments/ledger'
import { db } from '../store/store'
import { ACCOUNTS, CARD_ACCOUNT, CLIENT, clientId, daysFromNow, PROFESSIONAL } from './core'
import { writeDemoClients } from './newcomer'
import { people } from './people'

const PRICES = [4990, 5500, 8900, 12_950]

interface Payment {
  client: string
  customer: string
  amount: number
  at: Date
  outcome: 'succeeded' | 'pending' | 'failed'
  isFirst: boolean
}

/** A payment each month since the client came; a few cards are refused, and one bank is slow. */
function paymentsOf({ _id, createdAt, subscriptionData }: Client, index: number): Payment[] {
  const customer = subscriptionData.stripeCustomer
  if (!customer) return []
  const months = _id === CLIENT ? 14 : Math.min(12, 1 + Math.trunc((Date.now() - +createdAt!) / 2.6e9))
  const amount = PRICES[index % PRICES.length]!
  return Array.from({ length: months }, (_, month) => {
    const day = daysFromNow(-30 * (months - 1 - month) - 1 - ((index * 7 + 5) % 29))
    const isLast = month === months - 1
    const fails = isLast && index % 7 === 5
    return {
      ...{ client: _id, customer, amount, isFirst: month === 0 },
      at: new Date(+day - index * 11 * 60_000),
      outcome: fails ? 'failed' : isLast && index % 11 === 3 ? 'pending' : 'succeeded',
    }
  })
}

/** The invoices stand in the order in which they were written, as their numbers do. */
function writeCardPayments() {
  db.CardAccounts.insert({
    _id: CARD_ACCOUNT,
    email: ACCOUNTS.professional,
    createdAt: daysFromNow(-600),
  })
  const payments = db.Clients.find({}, { limit: people.length }).flatMap(paymentsOf)
  payments.push({ ...payments[0]!, amount: 0, at: daysFromNow(-2), isFirst: false })
  const ofClient: string[] = []
  for (const { client, isFirst, ...payment } of payments.toSorted((one, other) => +one.at - +other.at)) {
    const description = isFirst ? 'Subscription creation' : 'Subscription update'
    const common = { account: CARD_ACCOUNT, currency: 'eur', description } as const
    const invoice = takeCardPayment({ ...common, ...payment })
    if (client === CLIENT) ofClient.push(invoice)
  }
  const refunded = db.CardInvoices.findOne(ofClient.at(-4)!)!
  refundCardPayment(CARD_ACCOUNT, refunded._id, refunded.total, daysFromNow(-50))
  refundCardPayment(CARD_ACCOUNT, ofClient.at(-3)!, 1500, daysFromNow(-20))
  db.CardInvoices.change(ofClient.at(-6)!, invoice => (invoice.status = 'void'))
  for (let week = 60; week >= 0; week--) payOut(CARD_ACCOUNT, daysFromNow(-7 * week - 1))
}

/** A business that sells at several rates of tax. */
function writeStudio(hash: PasswordHash) {
  const account = 'acct_ribera'
  const rate = (name: string, percentage: number) => ({
    name,
    percentage,
    stripe_taxRate: `txr_${percentage}`,
  })
  const professionalId = db.Professionals.insert({
    _id: 'sampleStudio',
    userId: createAccount(ACCOUNTS.studio, hash, 'professional', { language: 'es' }),
    createdAt: daysFromNow(-200),
    personalData: {
      name: 'Marta',
      surname: 'Ribera',
      email: ACCOUNTS.studio,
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

/** Card invoices of every status, and payments taken by hand: more than a page of them for the first client. */
export function writePayments(hash: PasswordHash) {
  writeCardPayments()
  writeStudio(hash)
  for (let index = 0; index < 12; index++) db.Receipts.insert(sampleReceipt(CLIENT, index))
  for (let index = 1; index < 12; index++) db.Receipts.insert(sampleReceipt(clientId(index), index))
}
