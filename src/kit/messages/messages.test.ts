// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { fireEvent, screen } from '@testing-library/vue'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { nextTick, type Ref } from 'vue'
import { deliver } from '@/collections/cache'
import { connection } from '@/core/connection'
import { Offline, Refused } from '@/core/connection/errors'
import { callQuietly } from '@/core/connection/calls'
import { server } from '@/core/connection/server'
import { setLanguage } from '@/i18n'
import {
  askAboutNews,
  askAndDo,
  confirm,
  clearAnnouncement,
  retryWhenOnline,
  announce,
  reasonOf,
  showSuccess,
  toast,
} from '.'

const press = async (name: string) => userEvent.click(await screen.findByRole('button', { name }))
const question = { title: 'Delete?', confirmLabel: 'Delete' }

describe('a confirmation', () => {
  it.each([
    ['confirmed', question, () => press('Delete')],
    ['dismissed', question, () => press('kit.message.BACK')],
    [
      'dismissed',
      question,
      () => screen.findByRole('alertdialog').then(() => userEvent.keyboard('{Escape}')),
    ],
    ['other', { ...question, otherLabel: 'Only this' }, () => press('Only this')],
    ['dismissed', { ...question, otherLabel: 'Only this' }, () => press('kit.dialog.CLOSE')],
  ])('resolves with "%s"', async (outcome, asking, answer) => {
    const asked = confirm(asking)
    await answer()
    expect(await asked).toBe(outcome)
    await nextTick()
    expect(screen.queryByRole('alertdialog')).toBeNull()
  })

  it('stays busy until the server has responded, and open if the action fails', async () => {
    vi.spyOn(console, 'error').mockReturnValue()
    let refuse = (_error: Error) => {}
    const action = vi.fn<() => Promise<void>>().mockResolvedValue()
    action.mockReturnValueOnce(new Promise((_resolve, reject) => (refuse = reject)))
    const asked = confirm({ ...question, action })
    await press('Delete')
    await press('Delete')
    await userEvent.keyboard('{Escape}')
    expect(action).toHaveBeenCalledTimes(1)
    expect(screen.getByRole('button', { name: 'Delete', busy: true })).toBeTruthy()

    refuse(new Refused('booked', 'Three sessions are booked'))
    await screen.findByText('Three sessions are booked')
    await press('Delete')
    expect(await asked).toBe('confirmed')
  })
})

it('runs the action and shows the success only if the user confirms', async () => {
  const action = vi.fn<() => Promise<void>>().mockResolvedValue()
  const ask = () => askAndDo({ ...question, action, success: { title: 'Deleted' } })
  const dismissed = ask()
  await screen.findByRole('alertdialog')
  await userEvent.keyboard('{Escape}')
  expect([await dismissed, action.mock.calls.length, screen.queryByText('Deleted')]).toEqual([false, 0, null])

  const agreed = ask()
  await press('Delete')
  expect([await agreed, action.mock.calls.length]).toEqual([true, 1])
  await screen.findByText('Deleted')
})

it('asks once more if the server reports news, and repeats the call only if the user confirms again', async () => {
  askAboutNews()
  const send = vi.spyOn(server, 'call').mockResolvedValue(undefined)
  const news = { collection: 'CalEvents', _id: 'event', fact: 'result', facts: { result: true } } as const
  const ask = () =>
    askAndDo({
      ...question,
      action: () => callQuietly('removeEventToClient', { _id: 'event' }),
      success: { title: 'Deleted' },
    })
  for (const [answer, isDone] of [
    ['Delete', true],
    ['kit.message.BACK', false],
  ] as const) {
    send.mockClear()
    send.mockRejectedValueOnce(new Refused('news', 'Too late', { news }))
    const asked = ask()
    await press('Delete')
    await screen.findByText('kit.news.RESULT')
    await userEvent.click((await screen.findAllByRole('button', { name: answer })).at(-1)!)
    expect([await asked, send.mock.calls.length]).toEqual([isDone, isDone ? 2 : 1])
    expect(screen.queryByRole('alertdialog')).toBeNull()
  }
  expect(send.mock.calls).toHaveLength(1)
})

it('does not add the name of a task to the question about news if the question already names it', async () => {
  setLanguage('en')
  const task = { _id: 'event', title: 'Correr' }
  deliver(1, 'CalEvents', [task], [])
  askAboutNews()
  const news = { collection: 'CalEvents', _id: 'event', fact: 'result', facts: { result: true } } as const
  vi.spyOn(server, 'call').mockRejectedValueOnce(new Refused('news', 'Too late', { news }))
  const action = () => callQuietly('removeEventToClient', { _id: 'event' })
  const asked = confirm({ title: 'Delete “Running”?', confirmLabel: 'Delete', action })
  await press('Delete')
  await screen.findByText('kit.news.RESULT')
  await userEvent.click((await screen.findAllByRole('button', { name: 'kit.message.BACK' })).at(-1)!)
  expect(await asked).toBe('dismissed')
  setLanguage('')
})

it('asks the user to reload the page if a newer server refuses a call with a code that the page does not know', () => {
  expect(reasonOf(new Refused('newCode'))).toBe('refusals.UNKNOWNNAME')
  expect(reasonOf(new Refused('newCode', 'Three sessions are booked'))).toBe('Three sessions are booked')
})

it('loads data again when the connection is back, without showing an error', async () => {
  const reload = vi.fn<() => void>()
  const line = connection.state as Ref<string>
  line.value = 'offline'
  retryWhenOnline(new Offline(), reload)
  await nextTick()
  expect([reload.mock.calls.length, screen.queryByText('kit.message.OFFLINE')]).toEqual([0, null])
  for (const state of ['online', 'offline', 'online']) {
    line.value = state
    await nextTick()
  }
  expect(reload).toHaveBeenCalledTimes(1)
})

it('returns the focus when a toast is closed', async () => {
  const button = document.body.appendChild(document.createElement('button'))
  button.focus()
  toast('Read this')
  await screen.findByText('Read this')
  await userEvent.click(screen.getAllByRole('button', { name: 'kit.message.CLOSE' }).at(-1)!)
  expect(document.activeElement).toBe(button)
  button.remove()
})

describe('with fake timers', () => {
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())

  it('shows a success as a toast for 5 seconds', async () => {
    showSuccess('Saved', 'Everybody has it')
    await vi.advanceTimersByTimeAsync(4900)
    expect(screen.queryByRole('alertdialog', { name: 'Saved' })).toBeNull()
    expect(screen.getByText('Saved')).toBeTruthy()
    await vi.advanceTimersByTimeAsync(200)
    expect(screen.queryByText('Saved')).toBeNull()
  })

  it('removes a text for screen readers after 2 seconds, or at once when the user signs out', async () => {
    const isShown = async (after: number) => {
      await vi.advanceTimersByTimeAsync(after)
      return !!screen.queryByText('Only for you')
    }
    announce('Only for you')
    expect([await isShown(200), await isShown(3000)]).toEqual([true, false])
    announce('Only for you')
    clearAnnouncement()
    expect(await isShown(200)).toBe(false)
  })

  it('replaces an earlier success, which may no longer be true', async () => {
    showSuccess('Stopped')
    showSuccess('Goes on')
    await nextTick()
    expect([screen.queryByText('Stopped'), screen.queryByText('Goes on')]).toEqual([null, expect.anything()])
  })

  it('keeps a toast with a next step until the user clicks elsewhere after 10 seconds, and errors for longer', async () => {
    const clickAfter = async (wait: number) => {
      await vi.advanceTimersByTimeAsync(wait)
      await fireEvent.click(document.body)
      await vi.advanceTimersByTimeAsync(1)
      return ['Open', 'Refused'].filter(text => screen.queryByText(text))
    }
    toast('Refused', { kind: 'error' })
    showSuccess('Created', undefined, { label: 'Open', run: () => {} })
    expect(await clickAfter(9000)).toEqual(['Open', 'Refused'])
    await vi.advanceTimersByTimeAsync(60_000)
    expect(screen.queryByText('Open')).not.toBeNull()
    expect(await clickAfter(0)).toEqual(['Refused'])
  })

  it('does not hide a toast while the pointer is on it', async () => {
    toast('Copied')
    toast('Copied')
    await nextTick()
    const shown = screen.getByText('Copied').parentElement!
    await fireEvent.pointerMove(shown)
    await vi.advanceTimersByTimeAsync(60_000)
    expect(screen.queryByText('Copied')).not.toBeNull()
    await fireEvent.pointerLeave(shown)
    await vi.advanceTimersByTimeAsync(5000)
    expect(screen.queryByText('Copied')).toBeNull()
  })
})
