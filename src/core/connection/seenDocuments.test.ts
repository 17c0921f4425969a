// @vitest-environment happy-dom
import { afterEach, expect, it } from 'vitest'
import { deliver } from '@/collections/cache'
import { beginView, markOwnChangesAsSeen, seenOf } from './seenDocuments'

const event = { _id: 'event', type: 'workout', completed: false }
const receiveResult = () => deliver(1, 'CalEvents', [{ ...event, completed: true } as typeof event], [])
const recordResult = () => {
  const markAsSeen = markOwnChangesAsSeen([event._id])
  receiveResult()
  markAsSeen()
}
const press = () => document.body.dispatchEvent(new Event('pointerdown', { bubbles: true }))

const closeFunctions: (() => void)[] = []
const openQuestion = () => closeFunctions.push(beginView(true))
const openDialog = () => closeFunctions.push(beginView())
const close = () => closeFunctions.pop()!()
afterEach(() => closeFunctions.splice(0).forEach(end => end()))

it.each<[situation: string, isSeen: boolean, steps: (() => unknown)[]]>([
  ['a question is open before the result arrives', false, [openQuestion, receiveResult]],
  ['a question is opened after the result has arrived', true, [receiveResult, openQuestion]],
  ['a dialog is open before the result arrives', false, [openDialog, receiveResult]],
  ['the user has recorded the result in an open dialog', true, [openDialog, recordResult]],
  ['the user has just answered a question that was open before', false, [openQuestion, receiveResult, close]],
  [
    'another question follows the one that was open before',
    false,
    [openQuestion, receiveResult, close, openQuestion],
  ],
  ['the user has pressed something after answering', true, [openQuestion, receiveResult, close, press]],
])('tells the server whether the user has seen a new result when %s', (_situation, isSeen, steps) => {
  press()
  deliver(1, 'CalEvents', [event], [])
  for (const step of steps) step()
  expect(seenOf([{ _id: 'event' }])).toMatchObject([{ collection: 'CalEvents', facts: { result: isSeen } }])
})
