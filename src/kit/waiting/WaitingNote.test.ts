// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { cleanup, render, screen } from '@testing-library/vue'
import { afterEach, expect, it, vi } from 'vitest'
import type { Waiting } from '@/core/outbox/waiting'
import { Refused } from '@/core/connection/errors'
import { WaitingNote } from '.'

afterEach(cleanup)

const photo = { id: 'photo', collection: 'Images', name: 'photo.jpg', meta: {} } as const
const TEXT = { holds: [], files: [] }

it.each<[what: string, item: Partial<Waiting>, isLastPlace: boolean, asks: boolean]>([
  ['no question for a message that returns to its text field', TEXT, false, false],
  ['a question for a message without a text field', TEXT, true, true],
  ['a question for a photo that is stored nowhere else', { holds: [], files: [photo] }, false, true],
  ['no question for input that returns to its form', { ...TEXT, returnsTo: { key: 'form' } }, true, false],
  ['no question for a result that is still stored on the device', { holds: ['run'], files: [] }, true, false],
])('asks first only if content would be lost: %s', async (_what, item, isLastPlace, asks) => {
  const takeBack = vi.fn()
  const refusal = new Refused('gone', 'Gone')
  const call = { name: 'addMessage', args: [{ _content: 'Hola' }] }
  const refused = { id: 'sent', title: 'Legs', refusal, call, takeBack, ...item } as unknown as Waiting
  render(WaitingNote, { props: { item: refused, isLastPlace } })
  await userEvent.click(screen.getByRole('button', { name: /TAKEBACK|No enviar/ }))
  expect(takeBack).toHaveBeenCalledTimes(asks ? 0 : 1)
})
