import { afterAll, beforeAll, expect, test } from 'vitest'
import { db, transaction } from '../../store/store'
import { codeOf, startTestServer } from '../../testing'

let server: Awaited<ReturnType<typeof startTestServer>>
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

const documentOf = (email: string) => db.Professionals.findOne({ 'personalData.email': email })!

test('keeps missing values and the progress when a stage is saved, and ends with the last stage', async () => {
  const email = 'onboarding.a@example.com'
  const professionalId = documentOf(email)._id
  const owner = await server.connectAs(email)
  const theme = { professionalId, colorBackground: '#FF758D', colorText: '#003181' }
  await owner.call('updateProfStage2', professionalId, 'photo')
  await owner.call('updateProfStage3', { _professionalInfo: { ...theme, logoPhoto: 'logo' }, register: true })
  await owner.call('updateProfStage1', { professionalId, name: 'Noe', mode: 'both' })
  await owner.call('updateProfStage2', professionalId, undefined)
  expect(documentOf(email)).toMatchObject({
    personalData: { name: 'Noe', surname: 'Campos', businessType: 'both', colorText: '#003181' },
    registerInfo: { registerStage: 3 },
  })
  await owner.call(
    'updateProfessionalProfile',
    { professionalId, phone: '600000000' },
    undefined,
    false,
    true,
  )
  const { personalData, registerInfo, exerciseTags } = documentOf(email)
  expect(exerciseTags).toContain('Piernas')
  expect(personalData?.images).toEqual({ profileId: 'photo', logoId: 'logo' })
  expect(registerInfo).toEqual({ registerType: 'A' })

  await owner.call('updateProfStage1', { professionalId, name: 'Noelia' })
  expect(documentOf(email).registerInfo).toEqual({ registerType: 'A' })
  const ofAnother = { professionalId: 'sampleProfessional', name: 'Mallory' }
  expect(await codeOf(owner.call('updateProfStage1', ofAnother))).toBe('notAllowed')
})

test('turns the name of a business into a unique subdomain, which stays after the onboarding', async () => {
  const email = 'onboarding.b@example.com'
  const { _id } = documentOf(email)
  const owner = await server.connectAs(email)
  const rename = (subdomain: string) =>
    codeOf(owner.call('updateProfStage1Heavy', { professional: { _id, subdomain } }))
  expect(await owner.call('checkSubdomain', 'Salas Fit')).toBe(true)
  expect(await rename('SALAS fit')).toBe('done')
  expect(await rename('D emo')).toBe('subdomainTaken')
  for (const unfit of ['salas-fit', 'a']) expect(await rename(unfit)).toBe('badSubdomain')
  expect(documentOf(email).personalData).toMatchObject({ business: 'SALAS fit', subdomain: 'salasfit' })

  await owner.call('updateProfStage4Heavy', { professional: { _id, businessNumber: '10-25' } })
  expect(await rename('Otro nombre')).toBe('addressInUse')
  expect(await rename('SALAS fit')).toBe('done')
  expect(documentOf(email).personalData!.subdomain).toBe('salasfit')
})

test('sets the currency of the trainer’s country at the end of the onboarding, and keeps a later choice', async () => {
  const email = 'onboarding.b@example.com'
  const { _id } = documentOf(email)
  const owner = await server.connectAs(email)
  const currency = () => documentOf(email).preferences?.payments?.currency
  const finish = () => owner.call('updateProfStage4Heavy', { professional: { _id, businessNumber: '10-25' } })
  const contact = { _id, phone: '7400123456', dialCode: '+44', birthdate: '1990-03-14' }
  for (const [countryCode, expected] of [
    ['es', 'eur'],
    ['de', 'eur'],
    ['gb', 'gbp'],
  ] as const) {
    transaction(() => db.Professionals.change(_id, own => (own.registerInfo!.registerStage = 1)))
    await owner.call('updateProfStage2Heavy', { professional: { ...contact, countryCode } })
    await finish()
    expect([countryCode, currency()]).toEqual([countryCode, expected])
  }
  await owner.call('saveCurrencyType', { selectedCurrency: 'eur' }, { selectedCurrency: 'gbp' })
  // Older versions stored null after the onboarding.
  transaction(() => db.Professionals.change(_id, own => (own.registerInfo!.registerStage = null)))
  await finish()
  expect(currency()).toBe('eur')
})
