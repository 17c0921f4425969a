import { computed, nextTick, shallowReactive, watch } from 'vue'
import { beginView } from '@/core/connection/onShow'
import type { DialogId } from '.'
import { askAll } from '../forms/leaving'
import { heirOf, notePlace } from './heir'

export interface OpenOptions {
  /** A click beside the dialog does not close it. */
  staticBackdrop?: boolean
}

/** What a dialog declares where it stands; an opening may differ in its options. */
export interface DialogSettings extends OpenOptions {
  id: DialogId
  title?: string
  /** Stands at the right edge of the window, over its whole height. */
  drawer?: boolean
  /** Stays open when the page is left. */
  outlivesRoute?: boolean
  /** Asks about what is on show already. */
  isQuestion?: boolean
  /** Answers false to stay open, for instance to keep unsaved input. */
  beforeClose?: () => boolean | Promise<boolean>
}

export interface DialogHost {
  settings: DialogSettings
  element: HTMLElement
  /** Whether what is typed in it may be left. */
  mayLeaveInside(): boolean | Promise<boolean>
  opening(): void
  closed(): void
}

interface OpenedDialog {
  host: DialogHost
  options: OpenOptions
  returnFocusTo: Element | null
  endView: () => void
  /** What `beforeClose` is asking right now. */
  asking?: Promise<boolean>
}

const hosts: DialogHost[] = []
/** The open dialogs, the uppermost last. */
const stack = shallowReactive<OpenedDialog[]>([])

const openedWith = (id: DialogId) => stack.findLast(opened => opened.host.settings.id === id)
export const isDialogOpen = (id: DialogId) => !!openedWith(id)
export const levelOf = (host?: DialogHost) => stack.findIndex(opened => opened.host === host)
export const isUppermost = (host?: DialogHost) => !!host && stack.at(-1)?.host === host
export const titleOfUppermost = () => stack.at(-1)?.host.settings.title
const dialogIsOpen = computed(() => stack.length > 0)
export const anyDialogIsOpen = () => dialogIsOpen.value
export const drawerIsOpen = computed(() => stack.some(opened => opened.host.settings.drawer))

/** Where pop-ups mount: in the uppermost dialog, since nothing beside it can be used while it is open. */
export const popupTarget = (): HTMLElement => stack.at(-1)?.host.element ?? document.body

let justClosed: OpenedDialog | undefined

/** A dialog that follows another one gives the focus back to where the first was opened from. */
const whereFocusWas = () => {
  const active = document.activeElement
  return justClosed?.host.element.contains(active) ? justClosed.returnFocusTo : active
}

const giveFocusBack = async (closed: OpenedDialog) => {
  justClosed = closed
  const below = stack.at(-1)
  await nextTick()
  if (justClosed === closed) justClosed = undefined
  if (stack.at(-1) !== below) return
  const back = closed.returnFocusTo
  if (back instanceof HTMLElement) (back.isConnected ? back : heirOf(back))?.focus({ preventScroll: true })
  if (below && !below.host.element.contains(document.activeElement)) below.host.element.focus()
}

const remove = (closed: OpenedDialog) => {
  const level = stack.indexOf(closed)
  if (level < 0) return
  stack.splice(level, 1)
  closed.endView()
  for (const above of stack.slice(level)) {
    if (closed.host.element.contains(above.returnFocusTo)) above.returnFocusTo = closed.returnFocusTo
  }
  if (level === stack.length) void giveFocusBack(closed)
  closed.host.closed()
}

/** Counts the pages that were shown: what was to open over one of them does not open over the next. */
let page = 0
/** Openings whose dialog is still being mounted, or loaded, which on a bad line may take long. */
const expected = new Map<string, { open: () => void; page: number }>()
const USUAL_WAIT = 10_000

const awaiting = new Set<() => void>()
/** For what brings dialogs: calls it when one is to open that is not there. Gives what ends that. */
export const onAwaitedDialog = (bring: () => void) => {
  awaiting.add(bring)
  return () => void awaiting.delete(bring)
}

const expectHost = (id: DialogId, open: () => void) => {
  const opening = { open, page }
  expected.set(id, opening)
  for (const bring of awaiting) bring()
  setTimeout(() => {
    if (expected.get(id) === opening && opening.page === page)
      console.error(`openDialog: no dialog with the id "${id}" stands in the page.`)
  }, USUAL_WAIT)
}

export const openDialog = (id: DialogId, options: OpenOptions = {}) => {
  if (isDialogOpen(id)) return
  const returnFocusTo = whereFocusWas()
  if (returnFocusTo?.isConnected) notePlace(returnFocusTo)
  const open = () => {
    const host = hosts.findLast(({ settings }) => settings.id === id)
    if (!host) return false
    stack.push({ host, options, returnFocusTo, endView: beginView(host.settings.isQuestion) })
    host.opening()
    return true
  }
  if (!open()) expectHost(id, open)
}

export const addHost = (host: DialogHost) => {
  hosts.push(host)
  const opening = expected.get(host.settings.id)
  expected.delete(host.settings.id)
  if (opening?.page === page || host.settings.outlivesRoute) opening?.open()
}

export const removeHost = (host: DialogHost) => {
  stack.filter(opened => opened.host === host).forEach(remove)
  hosts.splice(hosts.indexOf(host), 1)
}

const mayClose = (opened: OpenedDialog) => {
  if (opened.asking) return opened.asking
  const { settings, mayLeaveInside } = opened.host
  const answer = askAll([() => settings.beforeClose?.() ?? true, mayLeaveInside])
  if (answer instanceof Promise) opened.asking = answer.finally(() => (opened.asking = undefined))
  return opened.asking ?? answer
}

const close = (opened: OpenedDialog): boolean | Promise<boolean> => {
  const finish = (agreed: boolean) => {
    if (agreed) remove(opened)
    return agreed
  }
  const answer = mayClose(opened)
  return answer instanceof Promise ? answer.then(finish) : finish(answer)
}

/** Tells whether the dialog is closed now: its `beforeClose` may have kept it open. */
export const closeDialog = async (id: DialogId) => {
  expected.delete(id)
  const opened = openedWith(id)
  return !opened || close(opened)
}

/** Tells whether there was one, which may ask first. */
export const closeUppermost = () => {
  const opened = stack.at(-1)
  if (opened) void close(opened)
  return !!opened
}

const ofThisRoute = () => stack.filter(opened => !opened.host.settings.outlivesRoute).reverse()

/** Asks the open dialogs, the uppermost first, whether their page may be left. */
export const mayLeaveDialogs = async () => {
  for (const opened of ofThisRoute()) if (!(await mayClose(opened))) return false
  return true
}

export const closeDialogsOfRoute = () => {
  page++
  ofThisRoute().forEach(remove)
}

/** Without asking: whoever comes next must neither see nor save what somebody else has begun. */
export const closeAllDialogs = () => {
  page++
  stack.toReversed().forEach(remove)
}

export const closeFromBeside = (host: DialogHost) => {
  const opened = stack.at(-1)
  if (opened?.host !== host) return
  if (!(opened.options.staticBackdrop ?? host.settings.staticBackdrop)) void close(opened)
}

/** The key closes the uppermost dialog, wherever the focus has got to. What asks first does so in `beforeClose`. */
const closeByEscape = (event: KeyboardEvent) => {
  if (event.key === 'Escape' && !event.defaultPrevented && closeUppermost()) event.preventDefault()
}

const holdPage = (held: boolean) => {
  const page = document.documentElement
  page.style.setProperty('--scrollbar', `${held ? innerWidth - page.clientWidth : 0}px`)
  page.classList.toggle('dialog-open', held)
  document.getElementById('app')?.toggleAttribute('inert', held)
  if (held) document.addEventListener('keydown', closeByEscape)
  else document.removeEventListener('keydown', closeByEscape)
}

watch(dialogIsOpen, holdPage, { flush: 'post' })
watch(drawerIsOpen, open => document.documentElement.classList.toggle('drawer-open', open), { flush: 'post' })
