import { afterAll, beforeAll, expect, it } from 'vitest'
import { codeOf, startTeamServer } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

it('returns only the names of referred professionals, and whether they are active', async () => {
  const { owner, visitor } = server
  const [first, , canceled] = await owner.call('getPtsReferrals', { code: 'LAURA24' })
  expect(first).toEqual({
    _id: 'sampleReferred1',
    personalData: { name: 'Sergio' },
    subscriptionData: { status: 'active' },
  })
  expect(canceled!.subscriptionData).toEqual({})
  expect(await codeOf(owner.call('getPtsReferrals', { code: 'MARTA88' }))).toBe('notAllowed')

  await visitor.subscribe('referralProfessionals', 'laura24')
  expect(visitor.documents('Professionals')[0]).toEqual({
    _id: 'sampleReferred1',
    personalData: { name: 'Sergio' },
  })
  const [entry] = await visitor.call('professionalClientsReferral', 'laura24')
  expect(entry).toEqual({ _id: 'sampleReferred1', active: true })
})
