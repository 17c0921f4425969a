// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { render, screen } from '@testing-library/vue'
import { beforeEach, expect, it, vi } from 'vitest'
import { Refused } from '@/core/connection/errors'
import { Canceled } from '../messages/canceled'
import { toasts } from '../messages/toasts'
import { ActionButton, PartlyDone, series, useAction } from '.'

beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue())

it('runs an action once at a time, and again after a failure', async () => {
  let refuse = (_error: Error) => {}
  const action = vi.fn(() => new Promise<void>((_resolve, reject) => (refuse = reject)))
  const { run, busy, error } = useAction(action)
  const first = run()
  expect(await run()).toBe(false)
  expect([action.mock.calls.length, busy.value]).toEqual([1, true])

  refuse(new Refused('full', 'The session is full'))
  expect(await first).toBe(false)
  expect(busy.value).toBe(false)
  expect(error.value).toBeInstanceOf(Refused)
  expect(toasts.at(-1)).toMatchObject({ text: 'The session is full', kind: 'error' })

  action.mockResolvedValueOnce()
  expect(await run()).toBe(true)
  expect(error.value).toBeUndefined()
  expect(toasts).toEqual([])
})

it('ignores clicks on a busy button, even by keyboard', async () => {
  const save = vi.fn()
  render(ActionButton, { props: { busy: true }, attrs: { onClick: save }, slots: { default: 'Save' } })
  screen.getByRole('button', { name: 'Save' }).focus()
  await userEvent.keyboard('{Enter}')
  expect(save).not.toHaveBeenCalled()
})

it('makes every call of a series, and reports all failures in one error', async () => {
  const done: number[] = []
  const call = (number: number) => async () => {
    if (number === 2) throw new Refused('gone', 'No such client')
    if (number === 4) throw new Canceled()
    done.push(number)
    return number * 10
  }
  expect(await series([call(1), call(3)])).toEqual([10, 30])
  const failure = await series([call(1), call(2), call(3), call(4)]).catch(error => error)
  expect(done).toEqual([1, 3, 1, 3])
  expect(failure).toBeInstanceOf(PartlyDone)
  expect(failure, 'the canceled call does not count').toMatchObject({
    done: 2,
    total: 3,
    cause: { reason: 'No such client' },
  })
  await expect(series([call(2)])).rejects.toBeInstanceOf(Refused)
  expect(await series([call(1), call(4)]), 'a canceled call is no failure').toEqual([10])
  await expect(series([call(4)])).rejects.toBeInstanceOf(Canceled)
})
