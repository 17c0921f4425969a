// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { cleanup, render, screen, within } from '@testing-library/vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { enterAccount, leaveAccount, sessionKey, type SessionKey } from '@/core/session'
import { FormNotices, NumberTextField, TextField, useForm, useNotices } from '.'

interface Client {
  name: string
  phone: string
}
const save = vi.fn<(client: Client) => unknown>()

let pages = 0
/**
 * Opens the form on another page. The fields begin with the values in `stored`. With `isStored` false, the form is for
 * a new client.
 */
const open = (
  about: () => string | undefined | false,
  stored: Client,
  isStored = true,
  olderDraftKey?: () => SessionKey<Client>,
) => {
  cleanup()
  history.pushState({}, '', `/page/${++pages}`)
  const fields = ['name', 'phone'] as const
  const Form = defineComponent(() => {
    const form = useForm(() => stored, {
      about,
      isStored: () => isStored,
      save,
      change: ({ edited }) => save(edited),
      olderDraftKey,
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
  // The test environment has no storage, which causes a warning.
  vi.spyOn(console, 'warn').mockReturnValue()
  await enterAccount('trainer')
  open(about('ana'), ANA)
  await type('Ana Ruiz')
})
afterEach(leaveAccount)

it('restores a draft on any page, with a notice that lets the user discard the draft', async () => {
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
  expect(await valuesWithoutDraft()).toEqual(['Ana', '600'])
})

/** Waits until a draft would have been restored, and returns the values on the screen. */
const valuesWithoutDraft = async () => {
  await new Promise(resolve => setTimeout(resolve, 50))
  expect([screen.queryByText(UNSAVED), screen.queryByText(LEFT)]).toEqual([null, null])
  return shown()
}

it.each<[what: string, meanwhile: () => unknown, id?: string]>([
  ['for another client', () => {}, 'eva'],
  ['for another user', () => (leaveAccount(), enterAccount('colleague'))],
  ['after it was saved', () => press(/Save/)],
])('does not restore a draft %s', async (_who, meanwhile, id = 'ana') => {
  await meanwhile()
  open(about(id), ANA)
  expect(await valuesWithoutDraft()).toEqual(['Ana', '600'])
})

it.each([
  ['keeps the changes of other users in a stored document', true, '611'],
  ['restores the suggested values of a new document', false, '600'],
])('only offers a draft if the form now begins with other values, and then %s', async (...row) => {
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

it('asks before it deletes an offered draft', async () => {
  const now = { name: 'Ana', phone: '611' }
  open(about('ana'), now)
  await press(/DISCARD|Descartar/)
  const question = within(await screen.findByRole('alertdialog'))
  await userEvent.click(question.getByRole('button', { name: /DISCARD|Descartar/ }))
  open(about('ana'), now)
  expect(await valuesWithoutDraft()).toEqual(['Ana', '611'])
})

it('restores the day of a draft, and says so if the form now begins with another day', async () => {
  const startOn = (day: string) => open(about('session'), { ...ANA, day } as Client, false)
  const days = () => screen.queryAllByText(/DAYTHEN|la fecha de entonces/).length
  startOn('2027-01-31')
  await type('Fuerza')
  startOn('2027-01-31')
  await screen.findByText(UNSAVED)
  expect(days()).toBe(0)
  startOn('2027-02-01')
  await press(/BRINGBACK|Recuperar/)
  await screen.findByText(UNSAVED)
  expect(days()).toBe(1)
  await press(/Save/)
  expect(save).toHaveBeenLastCalledWith({ ...ANA, name: 'Fuerza', day: '2027-01-31' })
})

it('keeps the stored value of a field in the draft while the field contains invalid text', async () => {
  const stored = { name: 'Ana', height: '170' }
  const openBody = () => {
    cleanup()
    const Body = defineComponent(() => {
      const form = useForm(() => stored, { about: about('body'), change: () => {} })
      return () => [
        h(TextField, {
          label: 'name',
          modelValue: form.values.name,
          'onUpdate:modelValue': (typed: string) => void (form.values.name = typed),
        }),
        h(NumberTextField, {
          label: 'height',
          max: 300,
          modelValue: form.values.height,
          'onUpdate:modelValue': (typed: string) => void (form.values.height = typed),
        }),
      ]
    })
    render(defineComponent(() => (useNotices(), () => h(Body))))
  }
  openBody()
  await type('Ana Ruiz')
  await userEvent.clear(field('height'))
  await userEvent.type(field('height'), '1m70')
  openBody()
  await vi.waitFor(() => expect(field('name').value).toBe('Ana Ruiz'))
  expect(field('height').value).toBe('170')
})

it('does not restore a draft while the component shows another of its forms', async () => {
  open(() => undefined, ANA, false)
  await type('Nueva')
  open(() => false, ANA, false)
  expect(await valuesWithoutDraft()).toEqual(['Ana', '600'])
  open(() => undefined, ANA, false)
  await screen.findByText(UNSAVED)
  expect(shown()).toEqual(['Nueva', '600'])
})

it.each([
  ['/clientes', 'eva', 'eva', 1],
  ['/agenda/crear/session', undefined, 'session ', 1],
  ['/clientes/eva/informacion', 'bono', 'eva bono', 1],
  ['/clientes/eva/informacion', 'bono', 'ana bono', 0],
  ['/agenda/crear/duplicate', undefined, 'duplicate eva', 0],
])('finds drafts of older versions: page %s, about %s, now %s: %i', async (page, then, now, times) => {
  const place = [page, undefined, ['name', 'phone'], then]
  sessionKey('input-older', { keep: 'account' }).set({ place, start: ANA, values: { ...ANA, name: 'Eva' } })
  open(about(now), ANA)
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(screen.queryAllByText(UNSAVED)).toHaveLength(times)
})

it('restores a draft that an older version has stored under its own session key', async () => {
  const key = sessionKey<Client>('stats-draft-ana', { keep: 'account' })
  key.set({ ...ANA, phone: '611' })
  open(about('ana'), ANA, true, () => key)
  await screen.findByText(UNSAVED)
  expect(shown()).toEqual(['Ana', '611'])
  expect(key.value).toBeUndefined()
})

it('finds drafts by the file name of the component, so no two components with forms have the same name', () => {
  const components = import.meta.glob<string>('/src/**/*.vue', {
    query: '?raw',
    import: 'default',
    eager: true,
  })
  const holders = Object.entries(components).filter(([, source]) =>
    /\buse\w*(Form|Editing)\w*[(<]/.test(source),
  )
  const names = holders.map(([path]) => path.split('/').at(-1))
  expect(names).toContain('newPlanModal.vue')
  expect(names.filter((name, at) => names.indexOf(name) < at)).toEqual([])
})
