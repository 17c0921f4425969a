import { afterAll, expect, test, vi } from 'vitest'
import type { Landing, PriceColumn } from '@/both/contract/landing'
import { asEdited, EMPTY_LANDING, landingOf } from '@/both/landing'
import { PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'

const server = await startTeamServer()
const { owner, visitor, stranger } = server
afterAll(server.stop)

const stored = () => landingOf(db.Professionals.findOne(PROFESSIONAL)!)
const save = (edited: Landing, start = stored()) =>
  owner.call('updateLandingPage', asEdited(edited), PROFESSIONAL, asEdited(start))

test('visitors see only public fields of a product, with its price from when the column was added', async () => {
  const [first, ...others] = stored().pricing
  const note = { ...first!, id: 'new', description: 'Apenas gano con él' }
  const added = { ...note, plan: { ...note.plan, id: 'samplePlan3', price: 1, name: 'Mío' } }
  transaction(() => db.SubscriptionPlans.change('samplePlan1', plan => (plan.price = 99)))
  await save({ ...stored(), pricing: [first!, added, ...others] })
  await visitor.subscribe('profesionalExposedLanding', 'demo')
  const [page] = visitor.documents('Professionals')
  const [existing, addedColumn] = page!.landingInfo.pricing as PriceColumn[]
  expect(existing!.plan.price).toBe(49)
  expect(addedColumn!.plan).toEqual({
    id: 'samplePlan3',
    name: 'Nutrición',
    price: 35,
    currency: 'eur',
    frecuency: '1',
  })
  expect(JSON.stringify(page)).not.toMatch(/automations|Apenas/)

  transaction(() => db.SubscriptionPlans.change('samplePlan3', plan => (plan.removed = true)))
  const shown = () => visitor.documents('Professionals')[0]!.landingInfo.pricing as PriceColumn[]
  await expect.poll(() => shown().map(({ id }) => id)).not.toContain('new')
  expect(stored().pricing).toHaveLength(shown().length + 1)
})

test('edits in two windows are merged, and pictures of others and removed products are refused', async () => {
  const start = stored()
  await save({ ...start, h1: 'Uno' }, start)
  await save({ ...start, pricing: start.pricing.slice(1) }, start)
  expect(stored()).toMatchObject({ h1: 'Uno', pricing: start.pricing.slice(1) })

  const own = stored()
  const withPicture = (id: string) => save({ ...own, transformations: { transformation1: id } })
  const ofClient = db.Images.findOne({ 'meta.type': 'bodyPhoto' })!
  expect(await codeOf(withPicture(ofClient._id))).toBe('notFound')
  transaction(() => db.Addons.change('sampleAddon2', addon => (addon.removed = true)))
  const column = { ...own.pricing[0]!, id: 'gone', plan: { ...own.pricing[0]!.plan, id: 'sampleAddon2' } }
  expect(await codeOf(save({ ...own, pricing: [column] }))).toBe('productGone')
  expect(stored()).toEqual(own)
})

test('a removed picture is no longer sent, and older landing pages can be read', async () => {
  const { transformation1: _, ...transformations } = stored().transformations
  await save({ ...stored(), transformations })
  await visitor.subscribe('transformationImg', 'demo')
  const shown = visitor.documents('Images').map(({ _id }) => _id)
  expect(shown.sort()).toEqual(Object.values(transformations).sort())

  const old = { pricing: '', transformations: { transformation1: '' }, youtubeURL: '' }
  expect(landingOf({ landingInfo: old as never })).toEqual(EMPTY_LANDING)
  const asBefore = { ...asEdited(stored()), pricing: '' }
  await owner.askAnything('updateLandingPage', [asBefore, PROFESSIONAL])
  expect(stored().pricing).toEqual([])
})

test('only the public fields of a subdomain’s professional can be read, by visitors and by users', async () => {
  const visitor = await server.connectAs()
  transaction(() =>
    db.Professionals.change(PROFESSIONAL, found => {
      Object.assign(found, {
        paymentsData: { stripe_user_id: 'acct', balance: 7 },
        consents: {},
        landingInfo: {},
      })
      found.personalData!.images = { logoId: 'logo', profileId: 'face' }
    }),
  )
  for (const who of [visitor, stranger]) {
    await who.subscribe('exposedProfessionalBySubdomain', 'demo')
    expect(who.documents('Professionals')).toEqual([
      {
        _id: PROFESSIONAL,
        personalData: {
          subdomain: 'demo',
          business: 'Moreno Coaching',
          colorBackground: '#0f766e',
          colorText: '#ffffff',
          headerDegraded: false,
          images: { logoId: 'logo' },
        },
        preferences: {
          settings: { language: 'es' },
          payments: { currency: 'eur' },
          signUpQuestions: expect.objectContaining({ objective1: 'Perder peso' }),
        },
        paymentsData: { stripe_user_id: 'acct' },
      },
    ])
  }
  const rename = (subdomain: string) =>
    transaction(() =>
      db.Professionals.change(PROFESSIONAL, found => (found.personalData!.subdomain = subdomain)),
    )
  rename('other')
  await vi.waitFor(() => expect(visitor.documents('Professionals')).toEqual([]))
  rename('demo')
  await vi.waitFor(() => expect(visitor.documents('Professionals')).toHaveLength(1))

  const unmatched = await server.connectAs()
  for (const subdomain of [undefined, '', 'Demo', 'demo ', 'nobody']) {
    await unmatched.subscribe('exposedProfessionalBySubdomain', subdomain)
  }
  expect(unmatched.messages.map(({ type }) => type)).toEqual(Array(5).fill('ready'))
})
