// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { createSession } from './sessions'

const { callQuietly } = vi.hoisted(() => ({ callQuietly: vi.fn() }))
vi.mock('@/core/connection', () => ({ callQuietly }))

it('leaves no session in the agenda that the clients’ calendars lack', async () => {
  callQuietly.mockImplementation(async name => {
    if (name === 'programLiveSession') throw new Error('The voucher is used up')
    return 'session'
  })
  const session = {
    title: 'Yoga',
    duration: 60,
    sessionType: 'face2face' as const,
    categorySession: { _id: 'yoga' },
  }
  await expect(createSession(session, new Date())).rejects.toThrow('used up')
  expect(callQuietly.mock.calls.map(([name]) => name)).toEqual([
    'createMeeting',
    'programLiveSession',
    'deleteMeeting',
  ])
  expect(callQuietly).toHaveBeenLastCalledWith('deleteMeeting', 'session')
})
