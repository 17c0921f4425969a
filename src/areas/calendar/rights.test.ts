import { expect, it, vi } from 'vitest'
import type { CalEvent } from '@/both/contract/calEvents'
import { mayEdit, mayMove, mayRemove, mayRemoveAlone } from './rights'

vi.mock('@/areas/agenda', () => ({
  canManage: (_type: string, { owner }: { owner: string }) => owner === 'me',
}))
vi.mock('@/areas/tasks', () => ({ mayPlan: (type: string) => type !== 'programForm' }))
vi.mock('@/core/whoAmI', () => ({
  professional: { value: { _id: 'me' } },
  business: { value: { _id: 'colleague' } },
  teamCollaborators: {},
  formerCollaborators: {},
  isRole: () => true,
}))

const HOUR = 3_600_000
const event = (type: CalEvent['type'], more: Partial<CalEvent> = {}) =>
  ({
    type,
    professionalId: 'colleague',
    date: new Date(Date.now() + HOUR),
    completed: false,
    ...more,
  }) as CalEvent
const hasBegun = { date: new Date(Date.now() - HOUR) }

it.each<[name: string, CalEvent, allowed: string[]]>([
  ['a workout that a colleague has planned', event('workout'), ['remove', 'removeAlone', 'edit', 'move']],
  ['a completed workout', event('workout', { completed: true }), ['remove', 'removeAlone']],
  ['a completed bike ride', event('cardio', { completed: true }), ['remove']],
  ['a form, without the permission to send forms', event('programForm'), []],
  [
    'an own form, without this permission',
    event('programForm', { professionalId: 'me' }),
    ['remove', 'removeAlone'],
  ],
  ['a message that was sent', event('programMsg', { completed: true }), []],
  [
    'an own session',
    event('liveSession', { payload: { _id: 'own', owner: 'me' } }),
    ['remove', 'removeAlone', 'edit', 'move'],
  ],
  [
    'an own session that has begun',
    event('liveSession', { payload: { _id: 'own', owner: 'me' }, ...hasBegun }),
    ['edit', 'move'],
  ],
  ['the session of a colleague', event('liveSession', { payload: { _id: 'other', owner: 'colleague' } }), []],
  ['a session of old data that is not on the agenda', event('liveSession'), ['remove', 'removeAlone']],
  ['the day on which the client is archived', event('archiveClient'), ['remove', 'removeAlone']],
])('says what users may do with %s', (_name, item, allowed) => {
  const rights = Object.entries({
    remove: mayRemove,
    removeAlone: mayRemoveAlone,
    edit: mayEdit,
    move: mayMove,
  })
  expect(rights.flatMap(([name, may]) => (may(item) ? name : []))).toEqual(allowed)
})
