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
  ['a message beside the field that takes it back', TEXT, false, false],
  ['a message that has no such field any more', TEXT, true, true],
  ['a photo that is nowhere else', { holds: [], files: [photo] }, false, true],
  ['what goes back to its form', { ...TEXT, returnsTo: { key: 'form' } }, true, false],
  ['a result that the device still holds', { holds: ['run'], files: [] }, true, false],
])('asks only before something is lost for good: %s', async (_what, item, isLastPlace, asks) => {
  const takeBack = vi.fn()
  const refusal = new Refused('gone', 'Gone')
  const call = { name: 'addMessage', args: [{ _content: 'Hola' }] }
  const refused = { id: 'sent', title: 'Legs', refusal, call, takeBack, ...item } as unknown as Waiting
  render(WaitingNote, { props: { item: refused, isLastPlace } })
  await userEvent.click(screen.getByRole('button', { name: /TAKEBACK|No enviar/ }))
  expect(takeBack).toHaveBeenCalledTimes(asks ? 0 : 1)
})
