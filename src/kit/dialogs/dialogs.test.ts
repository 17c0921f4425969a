// @vitest-environment happy-dom
import userEvent from '@testing-library/user-event'
import { cleanup, fireEvent, render, screen } from '@testing-library/vue'
import { afterEach, describe, expect, it, vi } from 'vitest'
import { defineComponent, h, nextTick, ref } from 'vue'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { closeDialog, closeDialogsOnLeaving, isDialogOpen, KitDialog, openDialog, popupTarget } from '.'

const closed = vi.fn()
const mayClose = vi.fn(() => true as boolean | Promise<boolean>)

const Page = defineComponent(() => () => [
  h('button', { onClick: () => openDialog('client') }, 'Open'),
  h(KitDialog, { id: 'client', title: 'Client', beforeClose: mayClose, onClosed: closed }, () =>
    h('button', { onClick: () => openDialog('note') }, 'Add note'),
  ),
  h(KitDialog, { id: 'note', title: 'Note' }, () => h('input', { 'aria-label': 'Text', autofocus: true })),
])

const press = (name: string) => userEvent.click(screen.getByRole('button', { name }))
const dialog = (id: string) => document.getElementById(id)!
const settle = () => nextTick().then(() => nextTick())

afterEach(() => {
  cleanup()
  vi.clearAllMocks()
})

it('stacks dialogs and gives the focus back, one by one', async () => {
  render(Page)
  await press('Open')
  expect(document.activeElement).toBe(dialog('client'))
  await press('Add note')
  expect(document.activeElement).toBe(screen.getByLabelText('Text'))
  expect([dialog('client').inert, dialog('note').inert]).toEqual([true, false])
  expect(popupTarget()).toBe(dialog('note'))

  await userEvent.keyboard('{Escape}')
  expect(document.activeElement).toBe(screen.getByRole('button', { name: 'Add note' }))
  expect(dialog('client').inert).toBe(false)
  await userEvent.keyboard('{Escape}')
  expect(document.activeElement).toBe(screen.getByRole('button', { name: 'Open' }))
  expect(popupTarget()).toBe(document.body)
})

it('gives the focus back to where the first of two successive dialogs was opened', async () => {
  render(Page)
  await press('Open')
  screen.getByRole('button', { name: 'Add note' }).focus()
  void closeDialog('client')
  openDialog('note')
  await settle()
  await userEvent.keyboard('{Escape}')
  expect(document.activeElement).toBe(screen.getByRole('button', { name: 'Open' }))
})

it.each<[string, () => unknown]>([
  ['its close icon', () => userEvent.click(dialog('client').querySelector('.close-modal')!)],
  ['the Escape key', () => userEvent.keyboard('{Escape}')],
  ['a click beside it', () => userEvent.click(dialog('client'))],
  ['code', () => closeDialog('client')],
  ['its page going away', cleanup],
])('tells once that it was closed by %s', async (_way, close) => {
  render(Page)
  await press('Open')
  await close()
  expect(isDialogOpen('client')).toBe(false)
  expect(closed).toHaveBeenCalledTimes(1)
})

it('stays open when a double click opens it, whose second half falls beside it', async () => {
  render(Page)
  openDialog('client')
  await settle()
  await fireEvent.pointerDown(dialog('client'))
  await fireEvent.click(dialog('client'), { detail: 2 })
  expect(isDialogOpen('client')).toBe(true)
})

it('takes backdrop and Escape from each opening', async () => {
  render(Page)
  openDialog('client', { staticBackdrop: true, escape: false })
  await settle()
  await userEvent.click(dialog('client'))
  await userEvent.keyboard('{Escape}')
  expect(isDialogOpen('client')).toBe(true)

  await closeDialog('client')
  openDialog('client')
  await userEvent.keyboard('{Escape}')
  expect(isDialogOpen('client')).toBe(false)
})

it('opens once its page has been mounted', async () => {
  const shown = ref(false)
  render(defineComponent(() => () => shown.value && h(Page)))
  openDialog('client')
  shown.value = true
  await settle()
  expect(isDialogOpen('client')).toBe(true)
})

it('says which dialog is nowhere in the page', () => {
  vi.useFakeTimers()
  const complain = vi.spyOn(console, 'error').mockReturnValue()
  openDialog('cleint')
  vi.runAllTimers()
  vi.useRealTimers()
  expect(complain).toHaveBeenCalledWith(expect.stringContaining('"cleint"'))
})

describe('leaving the route', () => {
  const open = async () => {
    const router = createRouter({
      history: createMemoryHistory(),
      routes: [
        { path: '/', component: { render: () => 'Home' } },
        { path: '/other', component: { render: () => 'Other' } },
      ],
    })
    closeDialogsOnLeaving(router)
    // The dialogs of a layout stay in the page.
    render(
      defineComponent(() => () => [h(RouterView), h(Page)]),
      { global: { plugins: [router] } },
    )
    await router.push('/')
    openDialog('client')
    await settle()
    return router
  }

  it('closes the open dialogs, but not when only the query changes', async () => {
    const router = await open()
    await router.push('/?page=2')
    expect(isDialogOpen('client')).toBe(true)
    await router.push('/other')
    expect(isDialogOpen('client')).toBe(false)
    expect(closed).toHaveBeenCalledTimes(1)
  })

  it('does not happen when a dialog wants to stay', async () => {
    const router = await open()
    mayClose.mockReturnValueOnce(Promise.resolve(false))
    await router.push('/other')
    expect(router.currentRoute.value.path).toBe('/')
    expect(isDialogOpen('client')).toBe(true)
  })
})
