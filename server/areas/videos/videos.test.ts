import { afterAll, beforeAll, expect, it } from 'vitest'
import type { VideoContent } from '@/both/contract/videos'
import { CLIENT, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer, insertTags } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => {
  server = await startTeamServer()
  insertTags(PROFESSIONAL, 'runners')
})
afterAll(() => server.stop())

const video = (name: string, changes: Partial<VideoContent> = {}): VideoContent => ({
  name,
  url: 'https://youtu.be/ultWZbUMPL8',
  description: '',
  tags: [],
  visibility: -1,
  ...changes,
})

it('finds videos by name and tags, and counts them', async () => {
  const { owner } = server
  const names = async (search: string, tags: string[], andOr: 'or' | 'and') => {
    const end = await owner.subscribe('allVideoSessions', search, 2, tags, andOr)
    const found = owner.documents('VideoSessions').map(({ name }) => name)
    end()
    return [owner.counts.VideoSessAllCount, ...found]
  }
  expect(await names('TÉCNICA press', [], 'or')).toEqual([1, 'Técnica de press de banca'])
  expect(await names('(', [], 'or')).toEqual([0])
  expect(await names('', ['descanso', 'yoga'], 'and')).toEqual([1, 'Yoga para dormir mejor'])
  const either = ['Respiración y postura', 'Yoga al despertar']
  expect(await names('', ['descanso', 'yoga'], 'or')).toEqual([3, ...either])
})

it('finds the video of a task by its id, else by its address', async () => {
  const { owner } = server
  const named = async (_id: string, url: string) => {
    const end = await owner.subscribe('videoSessionOfTask', _id, url)
    const found = owner.documents('VideoSessions').map(({ name }) => name)
    end()
    return found
  }
  const url = 'https://youtu.be/only-one'
  const { _id } = (await owner.call('addVideoSessionPrivate', video('Movilidad', { url }))) as { _id: string }
  expect(await named(_id, 'https://youtu.be/ultWZbUMPL8')).toEqual(['Movilidad'])
  expect(await named(url, url)).toEqual(['Movilidad'])
  expect(await named('gone', 'https://youtu.be/gone')).toEqual([])
})

it('shows clients the videos for all clients and for their tags', async () => {
  const { client, owner } = server
  const wearing = (tags: string[], archived = false) =>
    transaction(() =>
      db.Clients.change(CLIENT, draft => {
        draft.tags = tags
        draft.subscriptionData.archived = archived
      }),
    )
  const ids = await Promise.all(
    [
      video('Zeta uno'),
      video('Zeta dos', { visibility: ['fuerza', 'runners'], tags: [' Solo Fuerza '] }),
      video('Zeta tres', { visibility: [] }),
    ].map(content => owner.call('addVideoSessionPrivate', content)),
  )
  const end = await client.subscribe('videoSessionsClient', 'zeta', 6, [])
  const shown = async () => {
    await client.call('getAllVideoSessionTags', '', [])
    return client.documents('VideoSessions').map(({ name }) => name)
  }
  wearing([])
  expect(await shown()).toEqual(['Zeta uno'])
  expect(await client.call('getAllVideoSessionTags', '', [])).not.toContain('solo fuerza')
  wearing(['runners', 'otra'])
  expect(await shown()).toEqual(['Zeta dos', 'Zeta uno'])
  expect(await client.call('getAllVideoSessionTags', '', [])).toContain('solo fuerza')
  const endOne = await client.subscribe('videoSessionsClientById', ids[2]!._id)
  expect(client.documents('VideoSessions')).toHaveLength(2)
  endOne()
  wearing(['runners'], true)
  expect(await shown()).toEqual([])
  end()
})

it('keeps changes by other users, and deletes the thumbnail when the video changes', async () => {
  const { owner, stranger } = server
  const { _id } = await owner.call('addVideoSessionPrivate', video('Primero'))
  transaction(() => db.VideoSessions.change(_id, draft => (draft.thumbnailUrl = '/still.png')))
  await owner.call('updateVideoSession', video('Segundo'), _id, video('Primero'))
  await owner.call('updateVideoSession', video('Primero', { tags: ['nueva'] }), _id, video('Primero'))
  expect(db.VideoSessions.findOne(_id)).toMatchObject({
    name: 'Segundo',
    tags: ['nueva'],
    thumbnailUrl: '/still.png',
  })
  await owner.call('updateVideoSession', video('Segundo', { url: '' }), _id, video('Segundo'))
  expect(db.VideoSessions.findOne(_id)!.thumbnailUrl).toBeUndefined()
  expect(await codeOf(stranger.call('removeVideoSession', _id))).toBe('notFound')
})

it('accepts videos of any website, and refuses other addresses', async () => {
  const { owner } = server
  const hostile = video('Trampa', { url: 'javascript:alert(1)' })
  expect(await codeOf(owner.call('addVideoSessionPrivate', hostile))).toBe('notAVideo')
  const elsewhere = video('Bueno', { url: 'https://videos.example.com/1' })
  const { _id } = await owner.call('addVideoSessionPrivate', elsewhere)
  expect(await codeOf(owner.call('updateVideoSession', hostile, _id, elsewhere))).toBe('notAVideo')
})

it('hides the owner’s videos from collaborators without permission, also by id or address', async () => {
  const { owner, collaborator } = server
  const { _id } = await owner.call(
    'addVideoSessionPrivate',
    video('Solo mío', { url: 'https://youtu.be/onlyMineYes', tags: ['oculto'] }),
  )
  const { url } = db.VideoSessions.findOne(_id)!
  const found = async (who: typeof owner, id: string) => {
    const end = await who.subscribe('videoSessionOfTask', id, url)
    const names = who.documents('VideoSessions').map(({ name }) => name)
    end()
    return names
  }
  transaction(() =>
    db.Professionals.change(PROFESSIONAL, own => (own.preferences!.colab!.contentAccess = false)),
  )
  expect([await found(owner, url), await found(collaborator, url), await found(collaborator, _id)]).toEqual([
    ['Solo mío'],
    [],
    [],
  ])
  expect(await owner.call('getAllVideoSessionTags', '', [])).toContain('oculto')
  expect(await collaborator.call('getAllVideoSessionTags', '', [])).not.toContain('oculto')
  transaction(() =>
    db.Professionals.change(PROFESSIONAL, own => delete own.preferences!.colab!.contentAccess),
  )
})
