import { afterAll, expect, test, vi } from 'vitest'
import type { Language } from '@/both/contract/core'
import { businessName } from '@/both/people'
import { CARD_ACCOUNT, CLIENT, clientId, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { removeClient } from '../clients'
import { payerOf } from './cardInvoices'
import { refundCardPayment, takeCardPayment } from './ledger'
import { startTeamServer, type TestClient } from '../../testing'

const server = await startTeamServer()
const { owner, collaborator, client, stranger } = server
afterAll(server.stop)

const customerOf = (id: string) => db.Clients.findOne(id)!.subscriptionData.stripeCustomer!
const FIRST = { has_more: false, loadNewer: false, item: false } as const
const listOf = (who: TestClient, stripeCustomer?: string) =>
  who.call('stripeInvoicesList', { ...FIRST, stripeCustomer, stripe_user_id: CARD_ACCOUNT })

test('lists the invoices of a client in pages, newest first, for trainers who look after the client', async () => {
  const stripeCustomer = customerOf(CLIENT)
  const first = await listOf(owner, stripeCustomer)
  const created = first.data.map(invoice => invoice.created)
  expect(created).toEqual(created.toSorted((one, other) => other - one))
  expect(new Set(first.data.map(({ customer }) => customer))).toEqual(new Set([stripeCustomer]))
  expect(first.has_more).toBe(true)
  expect(await listOf(collaborator, stripeCustomer)).toEqual(first)

  const turn = (item: string, loadNewer: boolean) =>
    owner.call('stripeInvoicesList', { has_more: true, loadNewer, item, stripeCustomer })
  const second = await turn(first.data.at(-1)!.id, false)
  expect([second.data.length, second.has_more]).toEqual([4, false])
  expect(await turn(second.data[0]!.id, true)).toEqual(first)

  const find = async (search: string) => (await owner.call('stripeInvoicesList', { ...FIRST, search })).data
  const { number, id } = second.data[0]!
  expect((await find(` ${number.toLowerCase()}`)).map(invoice => invoice.id)).toEqual([id])
  expect(new Set((await find('garcia lopez')).map(({ customer }) => customer))).toEqual(
    new Set([stripeCustomer]),
  )
})

test('refuses to show or refund invoices to users without access, even if they send the account id', async () => {
  const unassigned = customerOf(clientId(4))
  const [invoice] = (await listOf(owner, customerOf(CLIENT))).data.filter(({ status }) => status === 'paid')
  const refund = { invoiceId: invoice!.id, stripeAccount: CARD_ACCOUNT, amount: 1 }
  const attempts = [
    listOf(collaborator, unassigned),
    listOf(collaborator),
    listOf(client, customerOf(CLIENT)),
    listOf(stranger, customerOf(CLIENT)),
    ...[collaborator, client, stranger].map(who => who.call('createCreditNote', refund)),
  ]
  const refusals = attempts.map(attempt => expect(attempt).rejects.toThrow(/notFound|notAllowed|noAccount/))
  await Promise.all(refusals)
  expect(await listOf(stranger)).toEqual({ data: [], has_more: false })
})

test('collaborators without access to personal data neither see nor find the email addresses of payers', async () => {
  const find = async (search: string) =>
    (await collaborator.call('stripeInvoicesList', { ...FIRST, stripeCustomer: customerOf(CLIENT), search }))
      .data
  expect(await find('client@')).not.toEqual([])
  transaction(() =>
    db.Professionals.change(
      PROFESSIONAL,
      ({ preferences }) => void Object.assign(preferences!.colab!, { user_info: false }),
    ),
  )
  expect(await find('client@')).toEqual([])
  expect((await find('garcia'))[0]!.customer_email).toBe('')
})

test('refunds an invoice in parts, but never more than was paid', async () => {
  const stripeCustomer = customerOf(clientId(1))
  const find = async () =>
    (await listOf(owner, stripeCustomer)).data.find(({ status, total }) => status === 'paid' && total > 0)!
  const { id: invoiceId, total } = await find()
  const refund = (amount: number, start?: number) =>
    owner.call('createCreditNote', { invoiceId, amount }, start)
  await refund(total - 100, 0)
  expect(db.Outbox.find().at(-1)!.text).toContain('Tu plan sigue en marcha: el próximo pago es el')
  await expect(refund(total - 100, 0), 'the same refund in two windows').rejects.toThrow('refundedMeanwhile')
  await expect(refund(101)).rejects.toThrow('tooMuch')
  await refund(100)
  expect((await find()).post_payment_credit_notes_amount).toBe(total)
  const voided = db.CardInvoices.findOne({ status: 'void' })!
  await expect(owner.call('createCreditNote', { invoiceId: voided._id, amount: 1 })).rejects.toThrow(
    'notFound',
  )

  const [mail] = db.Outbox.find({ to: payerOf({ customer: stripeCustomer }).email }).toReversed()
  expect(mail).toMatchObject({ subject: 'Moreno Coaching te devuelve 1,00 €' })
})

test('keeps the days of invoices and refunds when the owner moves to another time zone', async () => {
  const goTo = (zone: string) => owner.call('registerActivityInApp', 'x', 'browser', '1', zone, 0)
  await goTo('Europe/Madrid')
  const sold = { account: CARD_ACCOUNT, customer: customerOf(CLIENT), amount: 4990, currency: 'eur' } as const
  const invoiceId = transaction(() => {
    const at = new Date('2026-10-31T23:30Z')
    const id = takeCardPayment({ ...sold, description: 'Payment for Invoice', at })
    refundCardPayment(CARD_ACCOUNT, id, 500, new Date('2026-11-30T23:30Z'))
    return id
  })
  await goTo('America/Mexico_City')
  const pdf = await fetch(`${server.address}/invoices/${invoiceId}.pdf`)
  expect(pdf.headers.get('content-type')).toBe('application/pdf')
  expect(await pdf.text()).toMatch(/^%PDF-[^]*Fecha: 01\/11\/2026[^]*Reembolso del 01\/12\/2026/)
  await goTo('Europe/Madrid')
})

test('numbers the invoices of each business separately, and shows the included tax in the client’s language', async () => {
  const pay = (account: string, fields: object = {}) =>
    transaction(() => {
      const sold = { account, customer: customerOf(CLIENT), amount: 4990, currency: 'usd', ...fields }
      return db.CardInvoices.findOne(takeCardPayment({ ...sold, description: 'Payment for Invoice' }))!
    })
  const ownerNamed = (business: string, account: string) =>
    transaction(() => {
      const paymentsData = { stripe_user_id: account }
      db.Professionals.insert({ personalData: { business }, paymentsData } as never)
      db.CardAccounts.insert({ _id: account, email: '', createdAt: new Date() })
    })
  ownerNamed('Ñandú Fitness', 'acct_one')
  ownerNamed('Norte Fuerte', 'acct_two')
  expect([pay('acct_one').number, pay('acct_two').number, pay('acct_one').number]).toEqual([
    'NF-0001',
    'NF2-0001',
    'NF-0002',
  ])

  const product = { name: 'Łódź (uno)', taxStripeId: 'txr_21' }
  const invoice = pay(CARD_ACCOUNT, { product })
  expect(invoice.number).toMatch(/^MC-\d{4}$/)
  const pdf = await fetch(`${server.address}/invoices/${invoice._id}.pdf`).then(answer =>
    answer.arrayBuffer(),
  )
  const text = Buffer.from(pdf).toString('latin1')
  const lines = [
    'De: Moreno Coaching',
    'Lódz \\(uno\\)',
    'imponible: 41,24 $',
    'IVA 21%: 8,66 $',
    'Total: 49,90 $',
  ]
  for (const line of lines) expect(text).toContain(line)

  const userId = db.Clients.findOne(CLIENT)!.userId!
  const speak = (language: Language) =>
    transaction(() => db.Users.change(userId, draft => (draft.profile = { ...draft.profile, language })))
  speak('en')
  const english = await fetch(`${server.address}/invoices/${invoice._id}.pdf`).then(answer => answer.text())
  for (const line of ['Invoice MC-', 'amount: $41.24', 'Total: $49.90', 'Paid'])
    expect(english).toContain(line)
  speak('es')
})

const ALL = { page: 1, pageSize: 100 }

test('searches, filters, sorts, pages and sums receipts on the server', async () => {
  const write = (_id: string, day: number, total: number, state: 'payed' | 'pending', name = 'Bono') =>
    db.Receipts.insert({
      _id,
      clientId: CLIENT,
      professionalId: PROFESSIONAL,
      state,
      total,
      currency: 'eur',
      date: new Date(2020, 0, day, 12),
      payMethod: 'cash',
      products: [{ name, quantity: '1', price: String(total) }],
    })
  transaction(() => {
    write('a', 1, 10, 'payed')
    write('b', 2, 49.9, 'pending', 'Sesión')
    write('c', 3, 9, 'payed')
    write('d', 4, 200, 'payed')
  })
  const inJanuary = { clientId: CLIENT, from: new Date(2020, 0, 1), before: new Date(2020, 0, 4) }
  const idsOf = async (page: object, wanted: object = {}) => {
    const end = await owner.subscribe('allReceipts', { ...ALL, ...page }, { ...inJanuary, ...wanted })
    const ids = owner.documents('Receipts').map(({ _id }) => _id)
    end()
    return [owner.counts.found, ...ids]
  }
  expect(await idsOf({})).toEqual([3, 'c', 'b', 'a'])
  expect(await idsOf({ page: 2, pageSize: 2 })).toEqual([3, 'a'])
  expect(await idsOf({ sort: { key: 'total', descending: false } })).toEqual([3, 'c', 'a', 'b'])
  for (const search of ['sesion', '49,9', '02/01/2020', 'pendiente']) {
    expect(await idsOf({ search })).toEqual([1, 'b'])
  }
  expect(await idsOf({}, { lowest: 9.5, states: ['payed'] })).toEqual([1, 'a'])
  expect(await idsOf({ search: 'sesion', latest: ['d', 'nobodys'] })).toEqual([2, 'd', 'b'])

  const end = await owner.subscribe('receiptSums', { from: inJanuary.from, before: inJanuary.before })
  expect(owner.counts).toMatchObject({ payed: 2, pending: 1, 'payed eur': 1900, 'pending eur': 4990 })
  end()
  transaction(() => ['a', 'b', 'c', 'd'].forEach(id => db.Receipts.remove(id)))
})

test('lets only trainers who look after a client see, update and delete the client’s receipts', async () => {
  const unassigned = clientId(4)
  const idsOf = (who: TestClient) => new Set(who.documents('Receipts').map(receipt => receipt.clientId))
  await Promise.all([owner, collaborator, stranger].map(who => who.subscribe('allReceipts', ALL, {})))
  expect(idsOf(owner)).toContain(unassigned)
  expect(idsOf(collaborator)).toContain(CLIENT)
  expect(idsOf(collaborator)).not.toContain(unassigned)
  expect(idsOf(stranger)).toEqual(new Set())
  await expect(client.subscribe('allReceipts', ALL, {})).rejects.toThrow('notAllowed')

  const { _id: receiptId } = db.Receipts.findOne({ clientId: unassigned })!
  for (const who of [collaborator, client, stranger]) {
    await expect(who.call('updateReceiptState', { receiptId, newState: 'payed' })).rejects.toThrow(/not/)
    await expect(who.call('removeReceipt', { receiptId })).rejects.toThrow(/not/)
  }
  const shown = () => owner.documents('Receipts').find(({ _id }) => _id === receiptId)
  for (const newState of ['pending', 'payed'] as const) {
    await owner.call('updateReceiptState', { receiptId, newState })
    expect(shown()!.state).toBe(newState)
  }
  transaction(() => db.Clients.remove(unassigned))
  expect(shown()).toBeDefined()
  await owner.call('removeReceipt', { receiptId })
  await vi.waitFor(() => expect(shown()).toBeUndefined())
})

test('keeps the name of a deleted client in receipts, and lets the owner still mail them', async () => {
  const gone = clientId(9)
  const products = [{ name: 'Masaje de verano', quantity: '1', price: '35', tax: '21' }]
  const receipt = {
    clientId: gone,
    products,
    disscount: { name: '', value: '' },
    date: new Date('2027-03-31T12:00Z'),
    ...({ payMethod: 'cash', state: 'payed', information: '' } as const),
  }
  await owner.call('saveReceipt', { receipt })
  const { name, email } = db.Receipts.findOne({ clientId: gone, date: receipt.date })!.payer!
  transaction(() => removeClient(db.Clients.findOne(gone)!))

  const end = await owner.subscribe('allReceipts', { ...ALL, search: name }, {})
  const listed = owner.documents('Receipts').find(shown => shown.clientId === gone)
  expect(listed).toMatchObject({ payer: { name } })
  expect(listed).not.toHaveProperty('payer.email')
  end()
  expect(await owner.call('languageOfClient', gone)).toBe('es')
  await owner.call('sendPrint', { _id: gone }, undefined, '<p>35 €</p>', 'Recibo')
  expect(db.Outbox.find().at(-1)).toMatchObject({ to: email, subject: 'Recibo' })
  for (const who of [collaborator, client, stranger])
    await expect(who.call('sendPrint', { _id: gone }, undefined, '', 'Recibo')).rejects.toThrow(/not/)
})

test('mails a printed page without scripts, and only to the stored address of a client of the team', async () => {
  const sent = { _id: CLIENT, personalData: { email: 'somebody@example.org' } }
  await owner.call('sendPrint', sent, undefined, '<p>Hola</p>', 'Recibo')
  const from = businessName(db.Professionals.findOne(PROFESSIONAL)!)
  const told = { from, to: 'client@example.com', subject: 'Recibo', text: `${from}\nHola` }
  expect(db.Outbox.find().at(-1)).toMatchObject(told)
  await expect(stranger.call('sendPrint', sent, undefined, '', '')).rejects.toThrow('notFound')
  const { _id: account } = db.Users.findOne({ email: told.to })!
  const { id: voucherId } = await owner.call('addSessionVoucherToClient', CLIENT, {
    name: 'Diez',
    sessions: '10',
  })
  const confirm = (unconfirmed?: true) =>
    transaction(() => db.Users.change(account, user => void (user.unconfirmed = unconfirmed)))
  confirm(true)
  await expect(owner.call('sendPrint', sent, undefined, '', '')).rejects.toThrow('unconfirmedEmail')
  const used = { voucherId, sessionDate: '2027-01-19', comment: '' }
  const tellOfUse = () => owner.call('redeemSessionVoucherToClient', CLIENT, used, true)
  await expect(tellOfUse()).rejects.toThrow('unconfirmedEmail')
  confirm()
  await tellOfUse()

  const page =
    '<html><head><title>Recibo</title></head><body onload="run()"><td style="color:red">1</td>' +
    '<a href="javascript:run()" onclick="run()">A</a><a href="/b">B</a><script>run()</script><form>C</form></body></html>'
  await owner.call('sendPrint', sent, undefined, page, 'Recibo\r\nBcc: everybody@example.org')
  expect(db.Outbox.find().at(-1)).toMatchObject({
    subject: 'Recibo Bcc: everybody@example.org',
    html: expect.stringMatching(/><td style="color:red">1<\/td><a>A<\/a><a href="\/b">B<\/a>C</),
  })
  for (const costly of ['<b>'.repeat(300_000), '&'.repeat(900_000)])
    await expect(owner.call('sendPrint', sent, undefined, costly, '')).rejects.toThrow('mailTooLong')
})
