import { afterAll, expect, test } from 'vitest'
import type { NewCoupon, NewPlan, ProductContent } from '@/both/contract/products'
import { CLIENT, clientId, PROFESSIONAL } from '../../demo/core'
import { sessionTypeId } from '../../demo/sessionTypes'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'

const server = await startTeamServer()
const { owner, stranger } = server
afterAll(server.stop)

const content = { name: ' Otoño ', description: '', visibleAllClients: true, automations: [] }
const PLAN: NewPlan = { ...content, price: 50, frecuency: '1', trialPeriod: false, taxStripeId: 'txr_21' }
const MESSAGE = { type: 'iniChat', message: 'Hola' } as const
const VOUCHER_OFFER = { type: 'sessionsBonus' as const, name: 'Diez', sessions: '10' }

test('takes owner, currency and tax of a plan from the business, and refuses products without a payment account', async () => {
  const plan = await owner.call('addSubscriptionPlan', { ...PLAN, firstMonthExtra: 40 })
  expect(plan).toMatchObject({ name: 'Otoño', owner: PROFESSIONAL, currency: 'eur', taxName: 'IVA 21%' })
  expect(plan).not.toHaveProperty('firstMonthExtra')
  expect(await codeOf(owner.call('addSubscriptionPlan', { ...PLAN, taxStripeId: 'txr_other' }))).toBe('noTax')
  const addon = { ...content, price: 50, taxStripeId: 'exento' }
  expect(await codeOf(stranger.call('addSubscriptionPlan', { ...PLAN, ...addon }))).toBe('noAccount')
  expect(await codeOf(stranger.call('addAddonProduct', addon))).toBe('noAccount')
})

test('changes only the editable fields of a plan, keeps one voucher, and merges edits by others', async () => {
  const automations = [VOUCHER_OFFER, MESSAGE]
  const plan = await owner.call('addSubscriptionPlan', { ...PLAN, automations })
  expect(plan).toMatchObject({
    automations: [MESSAGE, { ...VOUCHER_OFFER, title: 'Diez', generatedBy: 'SUBPLAN' }],
  })
  const start: ProductContent = { ...content, name: 'Otoño', automations: [MESSAGE, VOUCHER_OFFER] }
  const notEditable = { price: 1 }
  const edit = (changes: Partial<ProductContent>) =>
    owner.call('updateSubscriptionPlan', { _id: plan._id, ...start, ...changes, ...notEditable }, start)
  await edit({ description: 'Nueva' })
  const changedOffer = { ...VOUCHER_OFFER, sessions: '5' }
  const edited = await edit({ name: 'Invierno', automations: [MESSAGE, changedOffer] })
  expect(edited).toMatchObject({ name: 'Invierno', description: 'Nueva', price: 50 })
  expect(edited.automations).toMatchObject([MESSAGE, { type: 'sessionsBonus', sessions: '5' }])
  expect(edited.automations).toHaveLength(2)
  expect(await codeOf(edit({ name: 'Verano' }))).toBe('changedMeanwhile')
})

test('withdraws the offers of a removed product, but clients who have bought it keep it', async () => {
  const offer = (waitingForOfferedPlan: boolean) => ({
    waitingForOfferedPlan,
    offeredPlans: [{ plan: 'samplePlan1' }, { plan: 'samplePlan2' }],
  })
  transaction(() => {
    db.Clients.change(clientId(1), draft => void Object.assign(draft.subscriptionData, offer(true)))
    db.Clients.change(clientId(2), draft => void Object.assign(draft.subscriptionData, offer(false)))
  })
  const offered = (id: string) => db.Clients.findOne(id)!.subscriptionData.offeredPlans
  await stranger.call('updateRemovedPlanField', 'samplePlan1')
  expect(db.SubscriptionPlans.findOne('samplePlan1')!.removed).toBe(false)
  await owner.call('updateRemovedPlanField', 'samplePlan1')
  expect(db.SubscriptionPlans.findOne('samplePlan1')!.removed).toBe(true)
  expect(offered(clientId(1))).toEqual([{ plan: 'samplePlan2' }])
  expect(offered(clientId(2))).toHaveLength(2)

  const { purchasedAddons } = db.Clients.findOne(CLIENT)!.subscriptionData
  await owner.call('daleteAddonProduct', 'sampleAddon2')
  expect(db.Clients.findOne(CLIENT)!.subscriptionData).toMatchObject({
    purchasedAddons,
    privateAddonsOffered: [],
  })
})

test('refuses to delete a session type that a product’s voucher uses, and can replace it there', async () => {
  const [old, next] = await Promise.all(
    ['Remo', 'Boxeo'].map(name =>
      owner.call('addSessionType', { name: { es: name, default: name }, color: 'type-custom_5' }),
    ),
  )
  const automations = [{ ...VOUCHER_OFFER, categorySession: [{ _id: old!._id, name: 'Other words' }] }]
  const { _id } = await owner.call('addAddonProduct', {
    ...content,
    automations,
    price: 49.9,
    taxStripeId: 'exento',
  })
  const typeOf = () => db.Addons.findOne(_id)!.automations
  expect(typeOf()).toMatchObject([{ categorySession: [{ name: { default: 'Remo' } }] }])
  expect(await codeOf(owner.call('deleteSessionType', old!._id))).toBe('typeInUse')
  await owner.call('updateFutureSessionTypes', { _oldSessionType: old!, _newSessionType: next! })
  expect(typeOf()).toMatchObject([{ categorySession: [{ _id: next!._id }] }])
  expect(await codeOf(owner.call('deleteSessionType', old!._id))).toBe('done')
  const foreign = [{ ...VOUCHER_OFFER, categorySession: [{ _id: sessionTypeId(0), name: 'Yoga' }] }]
  const theirs = { ...content, automations: foreign, price: 1, taxStripeId: 'exento' }
  expect(await codeOf(stranger.call('addAddonProduct', theirs))).toBe('notFound')
})

test.each<[reason: string, coupon: Partial<NewCoupon>]>([
  ['Coupon already exists.', { id: 'BIENVENIDA' }],
  ["Can't use special caracters", { id: 'DIEZ%' }],
  ["Can't use special caracters", { id: 'DIEZ ' }],
  ['badCoupon', { percent_off: undefined }],
  ['badCoupon', { amount_off: 100 }],
  ['badCoupon', { duration: 'repeating' }],
  ['badCoupon', { redeem_by: 1_000_000 }],
])('refuses a coupon with "%s": %o', async (reason, coupon) => {
  const sent = { id: 'VERANO', percent_off: '20', duration: 'once', ...coupon } as const
  await expect(owner.call('addCouponToStripe', sent)).rejects.toThrow(reason)
})
