// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import { Refused } from '@/core/connection/errors'
import { waiting, type Waiting } from '@/core/outbox/waiting'
import { setLanguage } from '@/i18n'
import { useTexts } from '@/i18n/testing'
import { toasts } from '../messages/toasts'
import { showRefusedItems } from '.'

afterEach(() => setLanguage(''))

it('shows refused items of an earlier visit once the texts of the page are loaded', async () => {
  showRefusedItems()
  waiting.push({ id: 'sent', refusal: new Refused('elsewhere', 'Laura no longer trains you.') } as Waiting)
  await new Promise(resolve => setTimeout(resolve, 20))
  expect(toasts).toHaveLength(0)
  useTexts('en')
  await vi.waitFor(() => expect(toasts[0]?.text).toBe('Not sent. Laura no longer trains you.'))
  expect(toasts[0]?.next?.label).toBe('View')
})
