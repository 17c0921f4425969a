// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { useForm, type Edit } from '../forms'
import { useDraft, type FormDraft } from './useDraft'

const START = { name: 'Pierna', notes: 'Con saltos', sets: '3' }
type Values = typeof START
const WRITING = {
  name: '',
  left: undefined,
  trackCalls: <Result>(work: () => Result) => work(),
  call: vi.fn(),
  end: vi.fn(),
  leave: vi.fn(),
}

const openDraft = (left: FormDraft<string, Values> | undefined, showsNewest = false) =>
  effectScope().run(() => {
    const stored = ref({ ...START, notes: 'Sin saltos', sets: '4' })
    const change = vi.fn<(edit: Edit<Values>) => void>()
    const form = useForm(() => stored.value, { about: 'ownDrafts', change })
    const draft = useDraft(form, { place: () => 'a', showsNewest: () => showsNewest })
    const store = vi.fn()
    draft.begin({ ...WRITING, left, store })
    return { form, draft, change, store }
  })!
const left = { place: 'a', start: START, values: { ...START, name: 'Pierna 2', notes: 'Con comba' } }

it('restores a draft, and stores and sends the values from which the draft began', async () => {
  const { form, draft, change, store } = openDraft(left)
  expect([form.values, draft.isResumed.value]).toEqual([left.values, true])
  form.values.sets = '5'
  await nextTick()
  const edited = { ...left.values, sets: '5' }
  expect(store).toHaveBeenLastCalledWith({ place: 'a', start: START, values: edited })
  await form.submit()
  expect(change.mock.calls[0]![0]).toMatchObject({ start: START, edited })
})

it('applies the draft to the newest version for an approval, and still detects conflicts', () => {
  const { form } = openDraft(left, true)
  expect(form.values).toEqual({ ...left.values, sets: '4' })
  expect(form.start).toEqual({ ...START, sets: '4' })
})

it('stores all values that the user sees, as soon as the user has typed something', async () => {
  const sets = ref('3')
  const store = vi.fn()
  const form = effectScope().run(() => {
    const form = useForm(() => START, { about: 'ownDrafts', change: vi.fn() })
    const onShow = (values: Values) => ({ ...values, sets: sets.value })
    useDraft(form, { place: () => 'a', visibleValues: onShow }).begin({ ...WRITING, store })
    return form
  })!
  sets.value = '4'
  await nextTick()
  expect(store).toHaveBeenLastCalledWith(undefined)
  form.values.name = 'Pierna 2'
  await nextTick()
  sets.value = '5'
  await vi.waitFor(() =>
    expect(store).toHaveBeenLastCalledWith({
      place: 'a',
      start: START,
      values: { ...START, name: 'Pierna 2', sets: '5' },
    }),
  )
})
