// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { cleanup, render, screen } from '@testing-library/vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { enterAccount, leaveAccount } from '@/core/session'
import { FormNotices, TextField, useForm, useNotices } from '.'

interface Client {
  name: string
  phone: string
}
const save = vi.fn<(client: Client) => unknown>()

let pages = 0
/** A form as it comes back on another page: about whom, and what is stored of them by now, or suggested. */
const open = (about: () => string | undefined, stored: Client, isStored = true) => {
  cleanup()
  history.pushState({}, '', `/page/${++pages}`)
  const fields = ['name', 'phone'] as const
  const Form = defineComponent(() => {
    const form = useForm(() => stored, {
      about,
      isStored: () => isStored,
      save,
      change: ({ edited }) => save(edited),
    })
    return () => [
      ...fields.map(field =>
        h(TextField, {
          label: field,
          modelValue: form.values[field],
          'onUpdate:modelValue': (typed: string) => void (form.values[field] = typed),
        }),
      ),
      h('button', { onClick: form.submit }, 'Save'),
    ]
  })
  const Page = defineComponent(() => {
    const notices = useNotices()
    return () => [h(FormNotices, { notices }), h(Form)]
  })
  render(Page)
}
const ANA = { name: 'Ana', phone: '600' }
const about = (id: string) => () => id
const field = (label: string) => screen.getByLabelText<HTMLInputElement>(label)
const shown = () => [field('name').value, field('phone').value]
const press = async (name: RegExp) => userEvent.click(await screen.findByRole('button', { name }))
const [UNSAVED, LEFT] = [/UNSAVED|Sigues donde/, /LEFT|Aquí dejaste/]

const type = async (text: string) => {
  await userEvent.clear(field('name'))
  await userEvent.type(field('name'), text)
}

beforeEach(async () => {
  // This page's browser keeps nothing.
  vi.spyOn(console, 'warn').mockReturnValue()
  await enterAccount('trainer')
  open(about('ana'), ANA)
  await type('Ana Ruiz')
})
afterEach(leaveAccount)

it('goes on with what was typed, on whichever page, says so, and begins anew when asked to', async () => {
  open(about('ana'), ANA)
  await screen.findByText(UNSAVED)
  await userEvent.type(field('phone'), '1')
  open(about('ana'), ANA)
  await screen.findByText(UNSAVED)
  expect(shown()).toEqual(['Ana Ruiz', '6001'])
  await press(/BACKTOSAVED|Volver a lo guardado/)
  await press(/DISCARD|Descartar/)
  await vi.waitFor(() => expect(shown()).toEqual(['Ana', '600']))
  expect(screen.queryByText(UNSAVED)).toBeNull()
  open(about('ana'), ANA)
  expect(await vanished()).toEqual(['Ana', '600'])
})

/** What would have come back by now. */
const vanished = async () => {
  await new Promise(resolve => setTimeout(resolve, 50))
  expect([screen.queryByText(UNSAVED), screen.queryByText(LEFT)]).toEqual([null, null])
  return shown()
}

it.each<[what: string, meanwhile: () => unknown, id?: string]>([
  ['somebody else', () => {}, 'eva'],
  ['whoever signs in next', () => (leaveAccount(), enterAccount('colleague'))],
  ['whoever has saved it', () => press(/Save/)],
])(
  'is shown to nobody but its writer, for the same thing: not to %s',
  async (_who, meanwhile, id = 'ana') => {
    await meanwhile()
    open(about(id), ANA)
    expect(await vanished()).toEqual(['Ana', '600'])
  },
)

it.each([
  ['what others have changed in something stored', true, '611'],
  ['what was accepted for something new', false, '600'],
])('only offers it where the form begins otherwise by now, says what it is, and keeps %s', async (...row) => {
  const [, isStored, phone] = row
  const now = { name: 'Ana', phone: '611', since: 'a field more' }
  open(about('ana'), now, isStored)
  expect((await screen.findByText(LEFT)).textContent).toMatch(/LEFTWORDS|«Ana Ruiz»/)
  expect(shown()).toEqual(['Ana', '611'])
  await press(/BRINGBACK|Recuperar/)
  await screen.findByText(UNSAVED)
  expect(shown()).toEqual(['Ana Ruiz', phone])
  await press(/Save/)
  expect(save).toHaveBeenLastCalledWith({ ...now, name: 'Ana Ruiz', phone })
})

it('is offered no more once it was dropped', async () => {
  const now = { name: 'Ana', phone: '611' }
  open(about('ana'), now)
  await press(/DISCARD|Descartar/)
  open(about('ana'), now)
  expect(await vanished()).toEqual(['Ana', '611'])
})

it.each([
  ['2020-01-01', 1],
  ['2999-01-01', 0],
])('says so where the day of something new has passed meanwhile: %s', async (day, times) => {
  const startOn = (suggested?: string) => open(about('session'), { ...ANA, day: suggested } as Client, false)
  startOn(day)
  await type('Fuerza')
  startOn()
  await press(/BRINGBACK|Recuperar/)
  await screen.findByText(UNSAVED)
  expect(screen.queryAllByText(/DAYPASSED|sigue siendo/)).toHaveLength(times)
})
