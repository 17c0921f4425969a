import { afterAll, expect, test } from 'vitest'
import type { Professional } from '@/both/contract/core'
import { COLLABORATORS } from '../../demo/core'
import { db } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'

const server = await startTeamServer()
afterAll(() => server.stop())

test('connects a meeting account with a code that works once, and keeps its token on the server', async () => {
  const { owner, collaborator, client } = server
  const authorize = async (back: string) => {
    const query = new URLSearchParams({ response_type: 'code', redirect_uri: back, state: 'kept' })
    const address = `${server.address}/oauth/authorize?${query}`
    return fetch(address, { method: 'POST', redirect: 'manual' })
  }
  expect((await authorize('https://example.org/')).status).toBe(400)
  const back = new URL((await authorize(`${server.address}/agenda`)).headers.get('location')!)
  expect(back.searchParams.get('state')).toBe('kept')
  const code = back.searchParams.get('code')!

  expect(await codeOf(client.call('connectZoomAccount', code))).toBe('notAllowed')
  expect(await codeOf(collaborator.call('testZoomAccountConnection'))).toBe('notConnected')
  await collaborator.call('connectZoomAccount', code)
  expect(await codeOf(owner.call('connectZoomAccount', code))).toBe('badCode')
  await collaborator.call('testZoomAccountConnection')

  const { personalMeetingURL } = db.Professionals.findOne(COLLABORATORS[0]!)!.zoomData!
  await collaborator.subscribe('professionalProfile')
  const [seen] = collaborator.documents('Professionals') as Professional[]
  expect(seen!.zoomData).toEqual({ hasRefreshToken: true, personalMeetingURL })
  expect((await fetch(personalMeetingURL!)).status).toBe(200)

  await collaborator.call('disconnectZoomAccount')
  expect((await fetch(personalMeetingURL!)).status).toBe(404)
  expect(await codeOf(collaborator.call('testZoomAccountConnection'))).toBe('notConnected')
})
