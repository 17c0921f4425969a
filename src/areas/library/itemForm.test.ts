// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { useItemForm } from './itemForm'

it('saves nothing once the form is left while a picture was on its way', async () => {
  const save = vi.fn(async () => {})
  const finish = vi.fn(() => new Promise<boolean>(() => {}))
  const { submit, left } = effectScope().run(() =>
    useItemForm({
      leave: async () => {},
      shown: { id: ref('one'), item: ref({ _id: 'one' }), waits: ref(false), validates: ref(false) } as never,
      texts: () => ({ createdTitle: '', created: '', updated: '', waits: '', approve: '', approved: '' }),
      values: () => ({ name: 'Squat' }),
      validate: () => ({}),
      finish,
      save,
      approve: save,
      remove: async () => true,
    }),
  )!
  const first = submit()
  left()
  await first
  expect(save).not.toHaveBeenCalled()

  // The next opening does not wait for it.
  finish.mockResolvedValue(true)
  await submit()
  expect(save).toHaveBeenCalledTimes(1)
})
