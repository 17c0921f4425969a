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
  ['is being asked when it comes', false, [ask, resultComes]],
  ['is asked after it has come', true, [resultComes, ask]],
  ['has it in an open dialog when it comes', false, [openDialog, resultComes]],
  ['has recorded it in an open dialog', true, [openDialog, recordIt]],
  ['has just answered', false, [ask, resultComes, close]],
  ['has just answered, and is asked something else', false, [ask, resultComes, close, ask]],
  ['has pressed something since', true, [ask, resultComes, close, press]],
])('tells with a call whether somebody knows of a result who %s', (_who, knowsIt, steps) => {
  press()
  deliver(1, 'CalEvents', [event], [])
  for (const step of steps) step()
  expect(seenOf([{ _id: 'event' }])).toMatchObject([{ collection: 'CalEvents', facts: { result: knowsIt } }])
})
