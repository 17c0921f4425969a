import { afterAll, beforeAll, expect, it } from 'vitest'
import { sessionTypeId } from '../../demo/sessionTypes'
import { db } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const typeNamed = (name: string) => ({ name: { es: name, default: name }, color: 'type-custom_5' as const })
const PAGE = { _toSkip: 0, _limit: 5 }

it('moves the sessions to come, with their copies on the clients’ calendars', async () => {
  const { owner } = server
  const [old, next] = [{ _id: sessionTypeId(0) }, { _id: sessionTypeId(6) }]
  const typeOf = (id: string) => db.LiveSessions.findOne(id)?.categorySession?._id
  expect(typeOf('sampleLiveSession1')).toBe(old._id)
  expect(await codeOf(owner.call('deleteSessionType', old._id))).toBe('typeInUse')

  await owner.call('updateFutureSessionTypes', { _oldSessionType: old, _newSessionType: next })
  expect([typeOf('sampleLiveSession1'), typeOf('sampleLiveSession2')]).toEqual([next._id, sessionTypeId(1)])
  expect(await codeOf(owner.call('deleteSessionType', old._id))).toBe('done')
})

it('finds a page by its search, and tells how many there are besides', async () => {
  const { owner, collaborator } = server
  const end = await owner.subscribe('getAllSessionTypesProfessional', { ...PAGE, _str: 'NUTRICION' })
  expect(owner.documents('SessionTypes').map(({ _id }) => _id)).toEqual([sessionTypeId(2)])
  expect(owner.counts).toMatchObject({ sessionTypesAllCount: 1, sessionTypesTotal: 6 })
  end()
  await collaborator.subscribe('getAllSessionTypes')
  expect(collaborator.documents('SessionTypes')).toHaveLength(6)
})

it('refuses an empty name, a taken one, and to delete the last type', async () => {
  const { owner, stranger } = server
  expect(await codeOf(owner.call('addSessionType', typeNamed('  ')))).toBe('noTypeName')
  expect(await codeOf(owner.call('addSessionType', typeNamed('Yoga')))).toBe('typeExists')
  const own = await stranger.call('addSessionType', typeNamed('Yoga'))
  expect(own).toMatchObject({ owner: 'strangerProfessional', color: 'type-custom_5', removed: false })
  expect(await codeOf(stranger.call('deleteSessionType', own._id))).toBe('lastType')
})
