import { afterAll, expect, test } from 'vitest'
import { now, setNow } from '../../time/clock'
import { runDueWork } from '../../work/dueWork'
import { CARD_ACCOUNT, CLIENT } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { takeCardPayment } from '.'

const server = await startTeamServer()
const { owner, collaborator, client, stranger } = server
afterAll(async () => {
  setNow(null)
  await server.stop()
})

const DAY = 24 * 3_600_000
const customer = db.Clients.findOne(CLIENT)!.subscriptionData.stripeCustomer!
const page = { page: 1, pageSize: 10 }

const connect = async () => {
  const query = new URLSearchParams({
    redirect_uri: `${server.address}/pagos/resumen?from=menu`,
    'stripe_user[email]': '<b>stranger@example.com</b>',
    state: 'kept',
  })
  const address = `${server.address}/express/oauth/authorize?${query}`
  expect(await (await fetch(address)).text()).toContain('&lt;b&gt;stranger@example.com')
  const answer = await fetch(address, { method: 'POST', redirect: 'manual' })
  return new URL(answer.headers.get('location')!)
}

test('lists a card payment everywhere, adds it to the balance, and pays it out to the bank', async () => {
  const moment = now()
  const period = { pastLimitDate: new Date(+moment - DAY / 2), futureLimitDate: new Date(+moment + DAY / 2) }
  const counts = () => owner.call('stripeChargesListLimitByDate', period)
  const sum = (amounts: { amount: number }[]) => amounts.reduce((total, { amount }) => total + amount, 0)
  const before = [await counts(), await owner.call('stripeRetrieveBalance', undefined)] as const
  const sale = { account: CARD_ACCOUNT, customer, currency: 'eur', amount: 7777 } as const
  const invoiceId = transaction(() => takeCardPayment({ ...sale, description: 'Subscription creation' }))
  transaction(() => takeCardPayment({ ...sale, description: 'Payment for Invoice', outcome: 'failed' }))

  expect(await counts()).toEqual({
    ...before[0],
    succeeded: before[0].succeeded + 1,
    failed: before[0].failed + 1,
  })
  const balance = await owner.call('stripeRetrieveBalance', undefined)
  expect(sum(balance.pending) - sum(before[1].pending)).toBe(7777 - 142)
  const [movement] = (await owner.call('stripeBalanceTransactionsList', undefined, page)).data
  expect(movement).toMatchObject({ type: 'charge', amount: 7777, fee: 142, net: 7635 })
  const charges = (await owner.call('stripeChargesList', undefined, page)).data
  expect(
    charges
      .filter(({ amount }) => amount === 7777)
      .map(({ status }) => status)
      .sort(),
  ).toEqual(['failed', 'succeeded'])
  expect(charges[0]!.customer).toMatchObject({ id: customer, email: 'client@example.com' })
  const invoices = await owner.call('stripeInvoicesList', { has_more: false, loadNewer: false, item: false })
  expect(invoices.data.map(({ id }) => id)).toContain(invoiceId)

  await owner.call('createCreditNote', { invoiceId, amount: 777 })
  const [refund] = (await owner.call('stripeBalanceTransactionsList', undefined, page)).data
  expect(refund).toMatchObject({ type: 'refund', net: -777 })

  // No other client may pay during this test.
  transaction(() =>
    db.DueWork.find({ kind: 'renewSubscription' }).forEach(({ _id }) => db.DueWork.remove(_id)),
  )
  setNow(new Date(+moment + 11 * DAY))
  runDueWork()
  const onTheWay = await owner.call('stripePayoutsListInTransit', undefined)
  expect(sum(onTheWay.data)).toBeGreaterThan(0)
  expect(sum((await owner.call('stripeRetrieveBalance', undefined)).available)).toBe(0)
  setNow(new Date(+moment + 15 * DAY))
  expect((await owner.call('stripePayoutsListInTransit', undefined)).data).toEqual([])
  setNow(null)
})

test('filters, searches, sorts and pages movements on the server, including the last day of a period', async () => {
  const nothing = { startDate: null, endDate: null, type: null }
  const ask = (filter: object, wanted: object = {}) =>
    owner.call('stripeBalanceTransactionsListFilter', { ...nothing, ...filter }, { ...page, ...wanted })
  const all = await ask({})
  const second = await ask({}, { page: 2 })
  expect(all.total).toBeGreaterThan(20)
  expect(second.data[0]!.created).toBeLessThanOrEqual(all.data.at(-1)!.created)
  expect(second.data.map(({ id }) => id)).not.toContain(all.data.at(-1)!.id)
  const { day } = db.CardMovements.findOne({ account: CARD_ACCOUNT, amount: 12_950 })!
  const onThatDay = await ask({ startDate: new Date(day), endDate: new Date(day) })
  expect(new Set(onThatDay.data.map(movement => movement.day))).toEqual(new Set([day]))
  expect(onThatDay.data.map(({ amount }) => amount)).toContain(12_950)
  expect((await ask({ type: 'payout' })).data.every(({ amount }) => amount < 0)).toBe(true)
  const inRange = await ask({ lowest: 7500, highest: 8900 }, { sort: { key: 'amount', descending: false } })
  expect(inRange.data[0]!.amount).toBe(7500)
  for (const search of ['129,5', '129.50 €', '129']) {
    const found = (await ask({}, { search })).data.map(({ amount }) => Math.abs(amount))
    expect(found).toContain(12_950)
    expect(found.filter(amount => Math.trunc(amount / 100) !== 129)).toEqual([])
  }
  expect((await ask({}, { search: 'nada' })).total).toBe(0)
})

test('lets a business connect one account, with a code that works once, and shows only its own movements', async () => {
  const back = await connect()
  expect([back.pathname, back.searchParams.get('from'), back.searchParams.get('state')]).toEqual([
    '/pagos/resumen',
    'menu',
    'kept',
  ])
  const code = back.searchParams.get('code')!
  for (const who of [collaborator, client])
    expect(await codeOf(who.call('expressAccountConnection', code))).toBe('notAllowed')
  expect(await codeOf(owner.call('expressAccountConnection', code))).toBe('hasAccount')
  await stranger.call('modifyMaxActiveClients', 3)
  transaction(() =>
    db.Professionals.change('strangerProfessional', draft => (draft.personalData = { countryCode: 'gb' })),
  )
  await stranger.call('expressAccountConnection', code)
  const connected = db.Professionals.findOne('strangerProfessional')!.paymentsData!
  expect(connected).toMatchObject({ maxActiveClients: 3, stripe_user_id: expect.stringMatching(/^acct_/) })
  expect(connected.stripeTax).toMatchObject([{ name: 'VAT 20%', percentage: 20 }])
  expect((await stranger.call('stripeBalanceTransactionsList', CARD_ACCOUNT)).total).toBe(0)
  transaction(() => db.Professionals.change('strangerProfessional', draft => delete draft.paymentsData))
  expect(await codeOf(stranger.call('expressAccountConnection', code))).toBe('badCode')

  const elsewhere = '/express/oauth/authorize?redirect_uri=https://example.org/'
  expect((await fetch(server.address + elsewhere, { method: 'POST' })).status).toBe(400)
  const { url } = await owner.call('stripeCreateLoginLink', undefined)
  expect(await (await fetch(server.address + url)).text()).toContain('professional@example.com')
})

test.each([
  [{}, 36.89],
  [{ disscount: { name: 'Sin porcentaje', value: '' } }, 40.99],
  [{ disscount: { name: '', value: '100' } }, 0],
])('calculates the total of a receipt with %o', async (changes, total) => {
  const receipt = {
    clientId: CLIENT,
    products: [
      { name: 'Camiseta', quantity: '2', price: '15.50', tax: '21' },
      { name: 'Botella', quantity: '1', price: '9.99', tax: '4' },
    ],
    disscount: { name: 'Verano', value: '10' },
    date: now(),
    payMethod: 'cash' as const,
    state: 'pending' as const,
    information: '',
    ...changes,
  }
  await owner.call('saveReceipt', { receipt })
  expect(db.Receipts.find().at(-1)).toMatchObject({ total, currency: 'eur', clientId: CLIENT })
  expect(await codeOf(stranger.call('saveReceipt', { receipt }))).toBe('notFound')
  for (const value of ['101', '100.5']) {
    const tooMuch = { ...receipt, disscount: { name: '', value } }
    expect(await codeOf(owner.call('saveReceipt', { receipt: tooMuch }))).toBe('badInput')
  }
})
