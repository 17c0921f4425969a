// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { computed, effectScope, nextTick, ref } from 'vue'
import { toasts } from '@/kit/messages/toasts'
import { useItemForm } from './itemForm'

vi.mock('./itemActions', () => ({ confirmApproval: async () => true }))

const open = (
  steps: {
    save: () => Promise<void>
    approve?: () => Promise<void>
    finish?: () => Promise<boolean>
  },
  shown: object = {},
) =>
  effectScope().run(() =>
    useItemForm({
      leave: async () => {},
      shown: {
        id: ref('one'),
        item: ref({ _id: 'one' }),
        waits: ref(true),
        isForApproval: ref(true),
        mayEdit: ref(true),
        ...shown,
      } as never,
      texts: () => ({
        createdTitle: '',
        created: '',
        updated: 'It is in the library',
        waits: 'It still has to be approved',
        approve: '',
        approved: '',
      }),
      values: () => ({ name: 'Squat' }),
      validate: () => ({}),
      approve: async () => {},
      remove: async () => true,
      ...steps,
    }),
  )!

it('does not save if the form is closed while a picture is still uploading', async () => {
  const save = vi.fn(async () => {})
  const finish = vi.fn(() => new Promise<boolean>(() => {}))
  const { submit, left } = open({ save, finish })
  const first = submit()
  left()
  await first
  expect(save).not.toHaveBeenCalled()

  // The next save does not wait for the canceled upload.
  finish.mockResolvedValue(true)
  await submit()
  expect(save).toHaveBeenCalledTimes(1)
})

it('tells the owner of the team that a corrected item still waits for approval', async () => {
  const { submit } = open({ save: async () => {} })
  await submit()
  expect(toasts.at(-1)?.text).toBe('It still has to be approved')
})

it('compares the next edit with the saved values if saving has succeeded but the approval has failed', async () => {
  const save = vi.fn(async () => {})
  const approve = vi.fn(async () => {}).mockRejectedValueOnce(new Error('refused'))
  const { form, buttons } = open({ save, approve })
  for (const name of ['Front squat', 'Back squat']) {
    form.values.name = name
    await buttons.value.approve()
  }
  expect(save.mock.calls).toEqual([
    [{ name: 'Front squat' }, { name: 'Squat' }],
    [{ name: 'Back squat' }, { name: 'Front squat' }],
  ])
  expect(approve).toHaveBeenCalledTimes(2)
})

it('shows users who may only read an item that it was deleted, instead of an empty form', async () => {
  const item = ref<object | undefined>({ _id: 'one' })
  const { dialog } = open({ save: async () => {} }, { item, mayEdit: computed(() => !item.value) })
  expect(dialog.value).toMatchObject({ mayEdit: false, isMissing: false })
  item.value = undefined
  await nextTick()
  expect(dialog.value.isMissing).toBe(true)
})
