// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { expect, it, vi } from 'vitest'
import { deliver } from '@/collections/cache'
import { enterAccount } from '@/core/session'
import { changeResultDraft, chosenPhoto, moveRunFromPost, resultDraftOf, setChosenPhoto } from './runStorage'

const photo = { name: 'photo.jpg', type: 'image/jpeg', bytes: new ArrayBuffer(8) }

it('does not store a chosen photo again with every typed letter', async () => {
  await enterAccount('ana')
  setChosenPhoto('event', photo)
  const put = vi.spyOn(IDBObjectStore.prototype, 'put')
  changeResultDraft('event', { comments: 'B' })
  const stored = put.mock.calls.map(([entry]) => (entry as { value: unknown }).value)
  expect(stored).toEqual([{ comments: 'B' }, 2])
})

it('finds the photo in a draft of an older version, until the user removes it', () => {
  changeResultDraft('older', { photo })
  expect(chosenPhoto('older')).toEqual(photo)
  setChosenPhoto('older')
  expect(chosenPhoto('older')).toBeUndefined()
})

it.each([
  ['open', { comments: 'Typed offline' }],
  ['completed', {}],
])('moves input from a group post to the event on the calendar only if it is open: %s', (state, moved) => {
  const event = { _id: state, calEventCommunityOrigin: `post ${state}`, completed: state === 'completed' }
  deliver(1, 'CalEvents', [event], [])
  changeResultDraft(`post ${state}`, { comments: 'Typed offline' })
  moveRunFromPost(state)
  expect(resultDraftOf(state)).toEqual(moved)
})
