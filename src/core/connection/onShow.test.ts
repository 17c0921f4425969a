// @vitest-environment happy-dom
import { afterEach, expect, it } from 'vitest'
import { deliver } from '@/collections/cache'
import { beginView, markOwnChangesAsSeen, seenOf } from './onShow'

const event = { _id: 'event', type: 'workout', completed: false }
const resultComes = () => deliver(1, 'CalEvents', [{ ...event, completed: true } as typeof event], [])
const recordIt = () => {
  const learn = markOwnChangesAsSeen([event._id])
  resultComes()
  learn()
}
const press = () => document.body.dispatchEvent(new Event('pointerdown', { bubbles: true }))

const ends: (() => void)[] = []
const ask = () => ends.push(beginView(true))
const openDialog = () => ends.push(beginView())
const close = () => ends.pop()!()
afterEach(() => ends.splice(0).forEach(end => end()))

it.each<[who: string, knowsIt: boolean, steps: (() => unknown)[]]>([
  ['a question is open before the result arrives', false, [ask, resultComes]],
  ['a question is opened after the result has arrived', true, [resultComes, ask]],
  ['a dialog is open before the result arrives', false, [openDialog, resultComes]],
  ['the user has recorded the result in an open dialog', true, [openDialog, recordIt]],
  ['the user has just answered a question that was open before', false, [ask, resultComes, close]],
  ['another question follows the one that was open before', false, [ask, resultComes, close, ask]],
  ['the user has pressed something after answering', true, [ask, resultComes, close, press]],
])('tells the server whether the user has seen a new result when %s', (_who, knowsIt, steps) => {
  press()
  deliver(1, 'CalEvents', [event], [])
  for (const step of steps) step()
  expect(seenOf([{ _id: 'event' }])).toMatchObject([{ collection: 'CalEvents', facts: { result: knowsIt } }])
})
