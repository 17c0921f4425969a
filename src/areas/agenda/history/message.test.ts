import { expect, it } from 'vitest'
import type { SessionActivity } from '@/both/contract/agendaItems'
import { messageOf } from './message'

const textOf = (entry: object) => {
  const liveSession = { _id: 'yoga', title: 'Yoga', date: new Date(2031, 4, 5, 10) }
  const names = { ownerName: 'Laura', clientName: 'Ana', clientId: 'ana' }
  return messageOf({ ...names, liveSession, ...entry } as SessionActivity).map(({ text }) => text)
}

it('names who booked or canceled, and has a text for unknown actions', () => {
  expect(textOf({ type: 'book', doneBy: 'client' })[0]).toBe('Ana')
  expect(textOf({ type: 'cancel', doneBy: 'professional' })[0]).toBe('Laura')
  expect(textOf({ type: 'book', doneBy: 'system' })).toEqual([])
  expect(textOf({ type: 'moved', doneBy: 'professional' })).toHaveLength(1)
})
