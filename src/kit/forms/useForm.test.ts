// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { cleanup, render, screen } from '@testing-library/vue'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { defineComponent, h, nextTick, ref, toRaw, type Component } from 'vue'
import { accounts } from '@/core/connection'
import { Refused, refusedWith } from '@/core/connection/errors'
import { leaveAccount } from '@/core/session'
import type { Day } from '@/core/helpers/days'
import { addTexts } from '@/i18n'
import { closeDialog, isDialogOpen, KitDialog, openDialog } from '../dialogs'
import { toasts } from '../messages/toasts'
import { DateField, FormField, TextField, useForm, type Edit } from '.'
import { mayLeaveForms } from './leaveQuestions'

const stored = ref({ name: 'Ana', since: new Date(2026, 0, 1) })
const change = vi.fn<(edit: Edit<object>) => Promise<void>>()
const save = vi.fn<(values: object) => Promise<void>>()

const ClientDialog = defineComponent(() => {
  const form = useForm(() => stored.value, {
    about: () => 'ana',
    validate: ({ name }) => ({ name: !name && 'A name is needed' }),
    change,
    refusals: { taken: 'name' },
    saved: () => closeDialog('sampleLong'),
  })
  const type = (event: Event) => (form.values.name = (event.target as HTMLInputElement).value)
  return () =>
    h(
      KitDialog,
      { id: 'sampleLong', title: 'Client', beforeClose: form.mayClose, onOpening: () => form.fill() },
      () => [
        h(
          FormField,
          { label: 'Name', hint: 'As on the card', error: form.errors.name },
          {
            default: (field: object) => h('input', { ...field, value: form.values.name, onInput: type }),
          },
        ),
        h('button', { onClick: form.submit }, 'Save'),
      ],
    )
})

const input = () => screen.getByLabelText<HTMLInputElement>('Name')
const press = async (name: RegExp | string) => userEvent.click(await screen.findByRole('button', { name }))
const open = async () => {
  openDialog('sampleLong')
  await nextTick()
}

beforeEach(() => {
  stored.value = { name: 'Ana', since: new Date(2026, 0, 1) }
  change.mockReset().mockResolvedValue()
  save.mockReset().mockResolvedValue()
  render(ClientDialog)
})
afterEach(() => {
  cleanup()
  leaveAccount()
})

it('keeps typed text when the stored document changes, and shows the new version at the next opening', async () => {
  await open()
  await userEvent.type(input(), ' Ruiz')
  stored.value = { ...stored.value, name: 'Anna' }
  await nextTick()
  expect(input().value).toBe('Ana Ruiz')

  await press('Save')
  const since = new Date(2026, 0, 1)
  expect(change).toHaveBeenCalledWith({
    start: { name: 'Ana', since },
    changes: { name: 'Ana Ruiz' },
    edited: { name: 'Ana Ruiz', since },
  })
  expect(isDialogOpen('sampleLong')).toBe(false)
  await open()
  expect(input().value).toBe('Anna')
})

it('shows an error at an empty required field, and sends nothing', async () => {
  await open()
  const description = () => document.getElementById(input().getAttribute('aria-describedby')!)?.textContent
  await userEvent.clear(input())
  expect(description()).toBe('As on the card')
  await press('Save')
  expect(change).not.toHaveBeenCalled()
  expect(document.activeElement).toBe(input())
  expect(description()).toBe('A name is needed')
})

it('keeps typed text when the save fails, and asks before the text is lost', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  change.mockRejectedValueOnce(new Refused('taken', 'That name is taken'))
  await open()
  await userEvent.type(input(), ' Ruiz')
  await press('Save')
  await screen.findByText('That name is taken')
  expect(input().value).toBe('Ana Ruiz')

  await userEvent.keyboard('{Escape}')
  await press(/STAY|Stay here/)
  expect(isDialogOpen('sampleLong')).toBe(true)
  await userEvent.keyboard('{Escape}')
  await press(/DISCARD|Descartar/)
  await vi.waitFor(() => expect(isDialogOpen('sampleLong')).toBe(false))
})

describe('when another user has changed the same field', () => {
  const since = new Date(2027, 5, 1)
  const refuseOnce = () =>
    change.mockImplementationOnce(async () => {
      // The changed document may arrive after the error.
      setTimeout(() => (stored.value = { name: 'Anna', since }), 50)
      throw new Refused('changedMeanwhile', 'Changed meanwhile')
    })

  it.each([
    ['the user’s own value', /KEEPMINE/, 'Ana Ruiz', { name: 'Ana Ruiz' }],
    ['the other user’s value', /KEEPTHEIRS/, 'Anna', {}],
  ])('saves %s if the user chooses it, and merges the rest', async (_whose, answer, name, changes) => {
    refuseOnce()
    await open()
    await userEvent.type(input(), ' Ruiz')
    await press('Save')
    await press(answer)
    await vi.waitFor(() => expect(isDialogOpen('sampleLong')).toBe(false))
    expect(change).toHaveBeenLastCalledWith({
      start: { name: 'Anna', since },
      changes,
      edited: { name, since },
    })
  })

  it('saves nothing if the user closes the question', async () => {
    vi.spyOn(console, 'error').mockReturnValue()
    refuseOnce()
    await open()
    await userEvent.type(input(), ' Ruiz')
    await press('Save')
    await screen.findByRole('alertdialog')
    await userEvent.keyboard('{Escape}')
    await screen.findByText('Changed meanwhile')
    expect(input().value).toBe('Ana Ruiz')
    expect(change).toHaveBeenCalledTimes(1)
  })
})

it('lets the user leave a form while its save waits, ignores the late response, and reports a failure', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const answers: { resolve: () => void; reject: (reason: Error) => void }[] = []
  const wait = () => new Promise<void>((resolve, reject) => void answers.push({ resolve, reject }))
  change.mockImplementationOnce(wait).mockImplementationOnce(wait)
  for (const name of [' Ruiz', ' Gil']) {
    await open()
    expect(input().value).toBe('Ana')
    await userEvent.type(input(), name)
    await press('Save')
    await userEvent.keyboard('{Escape}')
    await vi.waitFor(() => expect(isDialogOpen('sampleLong')).toBe(false))
  }
  expect(toasts.at(-1)!.text).toBe('kit.form.GOESON')

  await open()
  await userEvent.type(input(), ' Sanz')
  answers[0]!.resolve()
  await vi.waitFor(() => expect(toasts.at(-1)!.text).toBe('kit.form.SAVED'))
  answers[1]!.reject(new Refused('gone', 'She has left'))
  await vi.waitFor(() => expect(toasts.at(-1)).toMatchObject({ kind: 'error', text: 'She has left' }))
  expect(toasts.map(({ text }) => text)).not.toContain('kit.form.GOESON')
  expect([isDialogOpen('sampleLong'), input().value]).toEqual([true, 'Ana Sanz'])
  await press('Save')
  await vi.waitFor(() => expect(isDialogOpen('sampleLong')).toBe(false))
  expect(change.mock.lastCall![0]).toMatchObject({ start: { name: 'Ana' }, changes: { name: 'Ana Sanz' } })
})

it('passes files to "save" without copying them', async () => {
  const photo = new File(['one'], 'photo.jpg')
  const send = vi.fn()
  const form = useForm(() => ({ photo: undefined as File | undefined }), { about: 'new', save: send })
  form.values.photo = photo
  expect(form.dirty).toBe(true)
  await form.submit()
  // Vue wraps the files of the test environment in proxies, because it takes them for plain objects.
  expect(toRaw(send.mock.calls[0]![0].photo)).toBe(photo)
  expect(form.dirty).toBe(false)
})

it('shows no error at a field that has appeared after the first attempt to save', async () => {
  const form = useForm(() => ({ name: '', renews: false, months: '' }), {
    about: 'new',
    validate: ({ name, renews, months }) => ({
      name: !name && 'Name?',
      months: renews && !months && 'How many?',
    }),
    save,
  })
  await form.submit()
  form.values.renews = true
  expect(form.errors).toEqual({ name: 'Name?' })
  form.values.months = '2'
  form.values.name = 'Ana'
  expect(Object.values(form.errors).filter(Boolean)).toEqual([])
  form.values.months = ''
  await form.submit()
  expect(form.errors.months).toBe('How many?')
})

it('shows an error of the server at its field, until the user changes the field', async () => {
  change.mockRejectedValueOnce(new Refused('taken', 'There is an Ana already'))
  await open()
  await press('Save')
  await vi.waitFor(() => expect(document.activeElement).toBe(input()))
  screen.getByText('There is an Ana already')
  await press('Save')
  expect(change).toHaveBeenCalledTimes(1)

  await userEvent.type(input(), ' Ruiz')
  expect(screen.queryByText('There is an Ana already')).toBeNull()
  await press('Save')
  expect(change).toHaveBeenCalledTimes(2)
})

it('does not save while a field contains invalid text, and asks before this text is lost', async () => {
  const Coupon = defineComponent(() => {
    const form = useForm(() => ({ until: undefined as Day | undefined }), { about: 'new', save })
    const change = (day?: Day) => (form.values.until = day)
    return () =>
      h(KitDialog, { id: 'sampleDay', beforeClose: form.mayClose, onOpening: () => form.fill() }, () => [
        h(DateField, {
          id: 'until',
          label: 'Until',
          modelValue: form.values.until,
          'onUpdate:modelValue': change,
        }),
        h('button', { onClick: form.submit }, 'Save coupon'),
      ])
  })
  render(Coupon)
  const until = () => screen.getByLabelText<HTMLInputElement>('Until')
  openDialog('sampleDay')
  await nextTick()
  await userEvent.type(until(), '31022027')
  await press('Save coupon')
  await vi.waitFor(() => expect(document.activeElement).toBe(until()))
  expect(save).not.toHaveBeenCalled()

  await userEvent.keyboard('{Escape}')
  await press(/DISCARD|Descartar/)
  await vi.waitFor(() => expect(isDialogOpen('sampleDay')).toBe(false))
  openDialog('sampleDay')
  await nextTick()
  expect(until().value).toBe('')
  await press('Save coupon')
  expect(save).toHaveBeenCalledTimes(1)
})

it('sends suggested values as changes, but does not ask before they are lost', async () => {
  const form = useForm(() => ({ name: '' }), { about: 'own', change })
  form.fill({ name: 'Pack' })
  expect(await form.mayClose()).toBe(true)
  await form.submit()
  expect(change).toHaveBeenCalledWith({
    start: { name: '' },
    changes: { name: 'Pack' },
    edited: { name: 'Pack' },
  })
})

it.each<[what: string, validate: () => { until?: string }, answer: () => Promise<void>]>([
  ['missing', () => ({ until: 'Until when?' }), async () => {}],
  ['refused', () => ({}), () => Promise.reject(new Refused('past', 'Until when?'))],
])('shows a toast if a value is %s and its field is not visible', async (_what, validate, answer) => {
  cleanup()
  save.mockImplementationOnce(answer)
  const steps = { about: 'new', validate, save, refusals: { past: 'until' } } as const
  await useForm(() => ({ until: '' }), steps).submit()
  await vi.waitFor(() => expect(toasts.at(-1)?.text).toBe('Until when?'))
})

it('names the field by its label if the server reports that a text is too long', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  addTexts('en', { refusals: { TOOLONGIN: '{{field}}: {{most}} at most' } })
  const tooLong = { field: 'personalData', most: 5 }
  save.mockRejectedValueOnce(new Refused('tooLong', 'Too long', { tooLong }))
  const Short = defineComponent(() => {
    const form = useForm(() => ({ name: 'Ana Ruiz' }), { about: 'new', save })
    return () => [
      h(TextField, { label: 'Name', modelValue: form.values.name }),
      h('button', { onClick: form.submit }, 'Send'),
    ]
  })
  render(Short)
  await press('Send')
  await vi.waitFor(() => expect(toasts.at(-1)?.text).toBe('Name: 5 at most'))
})

it('removes deleted people from the selection after the server has reported them', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const gone = { places: [0], of: 2 }
  save.mockRejectedValueOnce(refusedWith({ code: 'notAllYours', reason: 'Gone', gone }))
  const people = ['ana', 'bea'].map(_id => ({ _id }))
  const form = useForm(() => ({ clients: { people } }), { about: 'new', save })
  expect(await form.submit()).toBe(false)
  await form.submit()
  expect(save).toHaveBeenLastCalledWith({ clients: { people: [{ _id: 'bea' }] } })
})

it.each([
  ['the page', mayLeaveForms, (editor: Component) => editor],
  [
    'a dialog',
    () => closeDialog('sampleDay'),
    (editor: Component) => () => h(KitDialog, { id: 'sampleDay' }, () => h(editor)),
  ],
])('asks before the user leaves %s with unsaved input', async (_where, leave, around) => {
  accounts.userId.value = 'ana'
  const Editor = defineComponent(() => {
    const form = useForm(() => ({ goal: '60' }), { about: () => 'ana', change })
    return () => h('button', { onClick: () => (form.values.goal = '65') }, 'Type')
  })
  render(around(Editor))
  openDialog('sampleDay')
  await nextTick()
  expect(await leave()).toBe(true)
  openDialog('sampleDay')
  await nextTick()
  await press('Type')
  const answer = leave()
  await press(/STAY|Stay here/)
  expect(await answer).toBe(false)
  accounts.userId.value = undefined
})
