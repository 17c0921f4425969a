import type { Client } from '@/both/contract/clients'
import type { Receipt } from '@/both/contract/payments'
import { createCardInvoice, refundCardInvoice } from '../areas/payments/cardInvoices'
import { db } from '../store/store'
import { CARD_ACCOUNT, CLIENT, clientId, daysFromNow, PROFESSIONAL } from './core'
import { people } from './people'

const PRICES = [4990, 5500, 8900, 12_950]

/** A payment each month since the client came, the last ones by hand for the client with everything. */
function writeInvoices({ _id, createdAt, subscriptionData }: Client, index: number) {
  const customer = subscriptionData.stripeCustomer
  if (!customer) return
  const months = _id === CLIENT ? 14 : Math.min(12, 1 + Math.trunc((Date.now() - +createdAt!) / 2.6e9))
  const common = { account: CARD_ACCOUNT, customer, currency: 'eur' }
  const total = PRICES[index % PRICES.length]!
  const ids = Array.from({ length: months }, (_, month) => {
    const status = month === months - 1 && index % 7 === 0 ? 'open' : month % 9 === 5 ? 'void' : 'paid'
    return createCardInvoice({
      ...common,
      status,
      total,
      createdAt: daysFromNow(-30 * (months - month) + 24),
    })
  })
  if (_id !== CLIENT) return
  refundCardInvoice(CARD_ACCOUNT, ids.at(-2)!, 1500)
  refundCardInvoice(CARD_ACCOUNT, ids.at(-3)!, total)
  createCardInvoice({ ...common, status: 'paid', total: 0, createdAt: daysFromNow(-2) })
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
export function writePayments() {
  db.Clients.find({}, { limit: people.length }).forEach(writeInvoices)
  for (let index = 0; index < 12; index++) db.Receipts.insert(sampleReceipt(CLIENT, index))
  for (let index = 1; index < 12; index++) db.Receipts.insert(sampleReceipt(clientId(index), index))
}
