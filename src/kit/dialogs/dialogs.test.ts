// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { cleanup, fireEvent, render, screen } from '@testing-library/vue'
import { afterEach, describe, expect, it, vi } from 'vitest'
import { defineComponent, effectScope, h, nextTick, ref } from 'vue'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import {
  closeByKey,
  closeDialog,
  closeDialogsOnLeaving,
  endDialogs,
  isDialogOpen,
  restoreFocusAfterClicks,
  KitDialog,
  openDialog,
  popupTarget,
} from '.'

const closed = vi.fn()
const mayClose = vi.fn(() => true as boolean | Promise<boolean>)

const Page = defineComponent(() => () => [
  h('button', { onClick: () => openDialog('sampleLong') }, 'Open'),
  h(KitDialog, { id: 'sampleLong', title: 'Client', beforeClose: mayClose, onClosed: closed }, () =>
    h('button', { onClick: () => openDialog('sampleNoteModal') }, 'Add note'),
  ),
  h(KitDialog, { id: 'sampleNoteModal', title: 'Note' }, () =>
    h('input', { 'aria-label': 'Text', autofocus: true }),
  ),
])

const press = (name: string) => userEvent.click(screen.getByRole('button', { name }))
const dialog = (id: string) => document.getElementById(id)!
const settle = () => nextTick().then(() => nextTick())

afterEach(() => {
  cleanup()
  vi.clearAllMocks()
})

it('returns the focus when each dialog of a stack closes', async () => {
  render(Page)
  await press('Open')
  expect(document.activeElement).toBe(dialog('sampleLong'))
  await press('Add note')
  expect(document.activeElement).toBe(screen.getByLabelText('Text'))
  expect([dialog('sampleLong').inert, dialog('sampleNoteModal').inert]).toEqual([true, false])
  expect(popupTarget()).toBe(dialog('sampleNoteModal'))

  await userEvent.keyboard('{Escape}')
  expect(document.activeElement).toBe(screen.getByRole('button', { name: 'Add note' }))
  expect(dialog('sampleLong').inert).toBe(false)
  await userEvent.keyboard('{Escape}')
  expect(document.activeElement).toBe(screen.getByRole('button', { name: 'Open' }))
  expect(popupTarget()).toBe(document.body)
})

it('has no header or footer that screen readers would take for those of the page', async () => {
  const content = { default: () => h('header', 'Done'), footer: () => 'Save' }
  const dialog = () => h(KitDialog, { id: 'sampleLong', title: 'Client' }, content)
  render(defineComponent(() => dialog))
  openDialog('sampleLong')
  await settle()
  for (const text of ['Client', 'Done', 'Save']) {
    expect(screen.getByText(text).closest('section, body')?.localName).toBe('section')
  }
})

it('focuses the first field of a form that appears late, unless the user has moved the focus', async () => {
  const isFormShown = ref(false)
  const form = () => h('form', h('input', { 'aria-label': 'Name', autofocus: true }))
  const Late = () => [
    h('button', { onClick: () => openDialog('sampleLong') }, 'Open'),
    h(KitDialog, { id: 'sampleLong', title: 'Client' }, () => [h('p', 'Wait'), isFormShown.value && form()]),
  ]
  render(defineComponent(() => Late))
  const targets = {
    name: () => screen.getByLabelText('Name'),
    close: () => screen.getByLabelText(/cerrar|close/i),
  }
  for (const place of ['name', 'close'] as const) {
    isFormShown.value = false
    await press('Open')
    expect(document.activeElement).toBe(dialog('sampleLong'))
    if (place === 'close') targets.close().focus()
    isFormShown.value = true
    await vi.waitFor(() => targets.name())
    await new Promise(resolve => setTimeout(resolve, 20))
    expect(document.activeElement).toBe(targets[place]())
    await closeDialog('sampleLong')
  }
})

it('stops watching for a late form when the dialog closes', async () => {
  const begun = vi.spyOn(MutationObserver.prototype, 'observe')
  const ended = vi.spyOn(MutationObserver.prototype, 'disconnect')
  render(Page)
  await press('Open')
  expect(begun).toHaveBeenCalledOnce()
  await closeDialog('sampleLong')
  await settle()
  expect(ended.mock.contexts).toEqual(begun.mock.contexts)
})

it('returns the focus to the opener of the first dialog if a second one has replaced it', async () => {
  render(Page)
  await press('Open')
  screen.getByRole('button', { name: 'Add note' }).focus()
  void closeDialog('sampleLong')
  openDialog('sampleNoteModal')
  await settle()
  await userEvent.keyboard('{Escape}')
  expect(document.activeElement).toBe(screen.getByRole('button', { name: 'Open' }))
})

it('focuses the next row when the opener was in a deleted row, or else the closest button', async () => {
  const rows = ref(['Ana', 'Ben', 'Cleo'])
  const List = () => [
    h('button', 'New'),
    h(
      'ul',
      rows.value.map(name =>
        h('li', { key: name }, h('button', { onClick: () => openDialog('sampleLong') }, name)),
      ),
    ),
    h(KitDialog, { id: 'sampleLong', title: 'Delete?' }),
  ]
  render(defineComponent(() => List))
  for (const [name, next] of [
    ['Ben', 'Cleo'],
    ['Cleo', 'Ana'],
    ['Ana', 'New'],
  ]) {
    await press(name!)
    rows.value = rows.value.filter(row => row !== name)
    await nextTick()
    await closeDialog('sampleLong')
    await settle()
    expect(document.activeElement?.textContent).toBe(next)
  }
})

it('focuses the new button when a pressed button was replaced, or the first row that it has loaded', async () => {
  restoreFocusAfterClicks()
  const isRunning = ref(false)
  const rows = ref(['Ana', 'Ben'])
  const button = (look: string, name: string, onClick?: () => unknown) =>
    h('div', { key: name }, h('button', { class: look, onClick }, name))
  const Page = () => [
    h('div', [
      button('quiet', 'Help'),
      ...(isRunning.value
        ? [button('quiet', 'Cancel'), button('main', 'Pause')]
        : [button('main', 'Start', () => (isRunning.value = true))]),
    ]),
    h('section', [
      h(
        'ul',
        rows.value.map(name => h('li', { key: name }, h('button', name))),
      ),
      rows.value.length < 3 && button('quiet', 'More', () => rows.value.push('Cleo', 'Dan')),
      h('p', 'The end'),
    ]),
  ]
  render(defineComponent(() => Page))
  for (const [name, next] of [
    ['Start', 'Pause'],
    ['More', 'Cleo'],
  ]) {
    await press(name!)
    await vi.waitFor(() => expect(document.activeElement?.textContent).toBe(next))
  }
})

it('does not focus the "skip to content" link when a press replaces the whole page', async () => {
  restoreFocusAfterClicks()
  const isOver = ref(false)
  const Page = () => [
    h('a', { href: '#content' }, 'Skip'),
    isOver.value ? h('p', 'Welcome') : h('button', { onClick: () => (isOver.value = true) }, 'Join'),
  ]
  render(defineComponent(() => () => h('div', Page())))
  await press('Join')
  await new Promise(resolve => setTimeout(resolve, 20))
  expect(document.activeElement).toBe(document.body)
})

it('focuses the same button of the next row when a press deletes its row, and never a text field', async () => {
  restoreFocusAfterClicks()
  const rows = ref(['Ana', 'Ben'])
  const remove = (name: string) => (rows.value = rows.value.filter(row => row !== name))
  const Row = (name: string) =>
    h('li', { key: name }, [
      h('input'),
      h('button', { inert: true }, `Values of ${name}`),
      h('button', `Edit ${name}`),
      h('button', { onClick: () => remove(name) }, `Remove ${name}`),
    ])
  render(
    defineComponent(() => () => h('div', [h('ul', rows.value.map(Row)), h('input'), h('button', 'New')])),
  )
  for (const [name, next] of [
    ['Ana', 'Remove Ben'],
    ['Ben', 'New'],
  ]) {
    await press(`Remove ${name}`)
    await vi.waitFor(() => expect(document.activeElement?.textContent).toBe(next))
  }
})

it.each<[string, () => unknown]>([
  ['the close icon', () => userEvent.click(dialog('sampleLong').querySelector('.close-modal')!)],
  ['the Escape key', () => userEvent.keyboard('{Escape}')],
  ['a click beside it', () => userEvent.click(dialog('sampleLong'))],
  ['code', () => closeDialog('sampleLong')],
  ['unmounting the page', cleanup],
])('emits "closed" once when it is closed by %s', async (_way, close) => {
  render(Page)
  await press('Open')
  await close()
  expect(isDialogOpen('sampleLong')).toBe(false)
  expect(closed).toHaveBeenCalledTimes(1)
})

it('closes only the uppermost dialog or menu at each press of the Escape key', async () => {
  render(Page)
  const isOpen = ref(false)
  const scope = effectScope()
  scope.run(() => closeByKey(isOpen))
  await press('Open')
  isOpen.value = true
  await settle()
  await press('Add note')
  const steps: boolean[][] = []
  for (let times = 0; times < 3; times++) {
    await userEvent.keyboard('{Escape}')
    steps.push([isDialogOpen('sampleNoteModal'), isOpen.value, isDialogOpen('sampleLong')])
  }
  expect(steps).toEqual([
    [false, true, true],
    [false, false, true],
    [false, false, false],
  ])
  scope.stop()
})

it('stays open when the second click of the double click that opened it is beside it', async () => {
  render(Page)
  openDialog('sampleLong')
  await settle()
  await fireEvent.pointerDown(dialog('sampleLong'))
  await fireEvent.click(dialog('sampleLong'), { detail: 2 })
  expect(isDialogOpen('sampleLong')).toBe(true)
})

it('lets each call of openDialog decide whether a click beside the dialog closes it', async () => {
  render(Page)
  openDialog('sampleLong', { staticBackdrop: true })
  await settle()
  await userEvent.click(dialog('sampleLong'))
  expect(isDialogOpen('sampleLong')).toBe(true)

  await closeDialog('sampleLong')
  openDialog('sampleLong')
  await settle()
  await userEvent.click(dialog('sampleLong'))
  expect(isDialogOpen('sampleLong')).toBe(false)
})

it('opens as soon as its page is mounted', async () => {
  const shown = ref(false)
  render(defineComponent(() => () => shown.value && h(Page)))
  openDialog('sampleLong')
  shown.value = true
  await settle()
  expect(isDialogOpen('sampleLong')).toBe(true)
})

it('closes all dialogs without asking when the user signs out', async () => {
  mayClose.mockReturnValue(false)
  render(Page)
  await press('Open')
  await press('Add note')
  endDialogs()
  expect([isDialogOpen('sampleLong'), isDialogOpen('sampleNoteModal')]).toEqual([false, false])
  expect(closed).toHaveBeenCalledTimes(1)
  mayClose.mockReturnValue(true)
})

it('logs the id of a dialog that is not in the page', () => {
  vi.useFakeTimers()
  const logError = vi.spyOn(console, 'error').mockReturnValue()
  openDialog('smapleLong' as never)
  vi.runAllTimers()
  vi.useRealTimers()
  expect(logError).toHaveBeenCalledWith(expect.stringContaining('"smapleLong"'))
})

describe('leaving the route', () => {
  const open = async () => {
    const history = createMemoryHistory()
    const stepByPhone = history.go.bind(history)
    const router = createRouter({
      history,
      routes: [
        { path: '/', component: { render: () => 'Home' } },
        { path: '/other', component: { render: () => 'Other' } },
      ],
    })
    closeDialogsOnLeaving(router)
    // The dialogs of a layout stay mounted when the page changes.
    render(
      defineComponent(() => () => [h(RouterView), h(Page)]),
      { global: { plugins: [router] } },
    )
    await router.push('/')
    openDialog('sampleLong')
    await settle()
    return { router, pressBack: () => stepByPhone(-1) }
  }

  it('closes the open dialogs, but not when only the query changes', async () => {
    const { router } = await open()
    await router.push('/?page=2')
    expect(isDialogOpen('sampleLong')).toBe(true)
    await router.push('/other')
    expect(isDialogOpen('sampleLong')).toBe(false)
    expect(closed).toHaveBeenCalledTimes(1)
  })

  it('opens a dialog that has loaded late, unless the user has gone to another page', async () => {
    const { router } = await open()
    const mountLate = () => render(KitDialog, { props: { id: 'sampleNoteModal' } })
    cleanup()
    for (const [path, isOpen] of [
      ['/?page=2', true],
      ['/other', false],
    ] as const) {
      openDialog('sampleNoteModal')
      await router.push(path)
      mountLate()
      expect(isDialogOpen('sampleNoteModal')).toBe(isOpen)
      cleanup()
    }
  })

  it('closes one dialog at each press of the phone’s back button, and then leaves the page', async () => {
    const { router, pressBack } = await open()
    await router.push('/other')
    openDialog('sampleLong')
    openDialog('sampleNoteModal')
    await settle()
    const steps = []
    for (let step = 0; step < 3; step++) {
      pressBack()
      await settle()
      await new Promise(resolve => setTimeout(resolve))
      steps.push([
        isDialogOpen('sampleLong'),
        isDialogOpen('sampleNoteModal'),
        router.currentRoute.value.path,
      ])
    }
    expect(steps).toEqual([
      [true, false, '/other'],
      [false, false, '/other'],
      [false, false, '/'],
    ])
  })

  it('closes an open menu at the back button before it leaves the page', async () => {
    const { router, pressBack } = await open()
    await router.push('/other')
    const isOpen = ref(true)
    const scope = effectScope()
    scope.run(() => closeByKey(isOpen))
    pressBack()
    await settle()
    expect([isOpen.value, router.currentRoute.value.path]).toEqual([false, '/other'])
    scope.stop()
  })

  it('goes back at once, in spite of an open dialog, when the application itself goes back', async () => {
    const { router } = await open()
    await router.push('/other')
    openDialog('sampleLong')
    await settle()
    router.back()
    await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/'))
    expect(isDialogOpen('sampleLong')).toBe(false)
  })

  it('stays on the page when a dialog must not close', async () => {
    const { router } = await open()
    mayClose.mockReturnValueOnce(Promise.resolve(false))
    await router.push('/other')
    expect(router.currentRoute.value.path).toBe('/')
    expect(isDialogOpen('sampleLong')).toBe(true)
  })
})
