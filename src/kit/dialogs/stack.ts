/**
 * Keeps the stack of open dialogs. Every `KitDialog` registers itself here when it is mounted, and `openDialog` finds
 * it by its id. If the dialog is not mounted yet, for example because its code is still loading, it opens as soon as it
 * is mounted. Only the uppermost dialog can be used, and the Escape key closes it. When a dialog closes, the focus
 * returns to the element that had it before.
 */
import { computed, nextTick, shallowReactive, watch } from 'vue'
import { beginView } from '@/core/connection/seenDocuments'
import type { DialogId } from '.'
import { askAll } from '../forms/leaveQuestions'
import { focusSuccessor, notePlace } from './restoreFocus'

export interface OpenOptions {
  /** If true, a click beside the dialog does not close it. */
  staticBackdrop?: boolean
}

/** The props of a dialog. The options of `openDialog` override the props of the same name. */
export interface DialogSettings extends OpenOptions {
  id: DialogId
  title?: string
  /** Shows the dialog at the right edge of the window, over its full height. */
  drawer?: boolean
  /** Stays open when the user goes to another page. */
  outlivesRoute?: boolean
  /** The dialog asks a question, such as "Delete this workout?". For the effect, see `beginView`. */
  isQuestion?: boolean
  /** Return false to keep the dialog open, for example because of unsaved input. */
  beforeClose?: () => boolean | Promise<boolean>
}

/** A mounted `KitDialog`, whether open or closed. */
export interface DialogHost {
  settings: DialogSettings
  element: HTMLElement
  /** Returns whether the forms in the dialog may be closed. Forms with unsaved input ask the user. */
  mayLeaveInside(): boolean | Promise<boolean>
  opening(): void
  closed(): void
}

interface OpenedDialog {
  host: DialogHost
  options: OpenOptions
  returnFocusTo: Element | null
  endView: () => void
  /** Set while `beforeClose` or a form is asking the user, so that a second attempt to close does not ask again. */
  asking?: Promise<boolean>
}

const hosts: DialogHost[] = []
/** The open dialogs, with the uppermost last. */
const stack = shallowReactive<OpenedDialog[]>([])

const findOpened = (id: DialogId) => stack.findLast(opened => opened.host.settings.id === id)
export const isDialogOpen = (id: DialogId) => !!findOpened(id)
/** Returns the position of a dialog in the stack, from 0, or -1 if it is closed. */
export const levelOf = (host?: DialogHost) => stack.findIndex(opened => opened.host === host)
export const isUppermost = (host?: DialogHost) => !!host && stack.at(-1)?.host === host
export const titleOfUppermost = () => stack.at(-1)?.host.settings.title
const dialogIsOpen = computed(() => stack.length > 0)
export const anyDialogIsOpen = () => dialogIsOpen.value
export const drawerIsOpen = computed(() => stack.some(opened => opened.host.settings.drawer))

/**
 * Returns the element in which pop-ups are mounted: the uppermost dialog, because nothing outside this dialog can be
 * used. If no dialog is open, returns the body.
 */
export const popupTarget = (): HTMLElement => stack.at(-1)?.host.element ?? document.body

let justClosed: OpenedDialog | undefined

/**
 * Returns the element that gets the focus when the new dialog closes: the element that has the focus now. If this
 * element is in a dialog that has just closed, returns the element from which that dialog was opened.
 */
const findFocusToReturn = () => {
  const active = document.activeElement
  return justClosed?.host.element.contains(active) ? justClosed.returnFocusTo : active
}

const returnFocus = async (closed: OpenedDialog) => {
  justClosed = closed
  const below = stack.at(-1)
  await nextTick()
  if (justClosed === closed) justClosed = undefined
  if (stack.at(-1) !== below) return
  const back = closed.returnFocusTo
  if (back instanceof HTMLElement)
    (back.isConnected ? back : focusSuccessor(back))?.focus({ preventScroll: true })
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
  if (level === stack.length) void returnFocus(closed)
  closed.host.closed()
}

/** Increased when the page changes, so that a dialog that is still loading does not open over the next page. */
let page = 0
/** Calls of `openDialog` for dialogs that are not mounted yet, by the id of the dialog. */
const pendingOpenings = new Map<string, { open: () => void; page: number }>()
/**
 * In ms. If a dialog is still not mounted after this time, the console shows an error, because the id is probably
 * wrong.
 */
const MOUNT_TIMEOUT = 10_000

const loaders = new Set<() => void>()
/**
 * Calls `load` when `openDialog` is called for a dialog that is not mounted yet, so that its code can be loaded.
 * Returns a function that removes `load` again.
 */
export const onAwaitedDialog = (load: () => void) => {
  loaders.add(load)
  return () => void loaders.delete(load)
}

const openWhenMounted = (id: DialogId, open: () => void) => {
  const opening = { open, page }
  pendingOpenings.set(id, opening)
  for (const load of loaders) load()
  setTimeout(() => {
    if (pendingOpenings.get(id) === opening && opening.page === page)
      console.error(`openDialog: the page contains no dialog with the id "${id}".`)
  }, MOUNT_TIMEOUT)
}

/**
 * Opens a dialog. If the dialog is not mounted yet, it opens as soon as it is mounted, unless the user has left the
 * page.
 */
export const openDialog = (id: DialogId, options: OpenOptions = {}) => {
  if (isDialogOpen(id)) return
  const returnFocusTo = findFocusToReturn()
  if (returnFocusTo?.isConnected) notePlace(returnFocusTo)
  const open = () => {
    const host = hosts.findLast(({ settings }) => settings.id === id)
    if (!host) return false
    stack.push({ host, options, returnFocusTo, endView: beginView(host.settings.isQuestion) })
    host.opening()
    return true
  }
  if (!open()) openWhenMounted(id, open)
}

export const addHost = (host: DialogHost) => {
  hosts.push(host)
  const opening = pendingOpenings.get(host.settings.id)
  pendingOpenings.delete(host.settings.id)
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

/** Closes a dialog. Resolves with false if the dialog stays open, for example because of unsaved input. */
export const closeDialog = async (id: DialogId) => {
  pendingOpenings.delete(id)
  const opened = findOpened(id)
  return !opened || close(opened)
}

/** Closes the uppermost dialog, which may ask the user first. Returns whether a dialog was open. */
export const closeUppermost = () => {
  const opened = stack.at(-1)
  if (opened) void close(opened)
  return !!opened
}

const dialogsOfRoute = () => stack.filter(opened => !opened.host.settings.outlivesRoute).reverse()

/** Asks the dialogs of the current page whether they may close, the uppermost first. */
export const mayLeaveDialogs = async () => {
  for (const opened of dialogsOfRoute()) if (!(await mayClose(opened))) return false
  return true
}

/** Closes the dialogs of a page without asking. Called after the user has left the page. */
export const closeDialogsOfRoute = () => {
  page++
  dialogsOfRoute().forEach(remove)
}

/** Closes all dialogs without asking. Called at sign-out: the next user must not see or save the input in them. */
export const closeAllDialogs = () => {
  page++
  stack.toReversed().forEach(remove)
}

/** Closes the dialog after a click beside it, unless `staticBackdrop` is set. */
export const closeByBackdrop = (host: DialogHost) => {
  const opened = stack.at(-1)
  if (opened?.host !== host) return
  if (!(opened.options.staticBackdrop ?? host.settings.staticBackdrop)) void close(opened)
}

/** Escape closes the uppermost dialog, wherever the focus is. */
const closeByEscape = (event: KeyboardEvent) => {
  if (event.key === 'Escape' && !event.defaultPrevented && closeUppermost()) event.preventDefault()
}

const blockPage = (isBlocked: boolean) => {
  const page = document.documentElement
  page.style.setProperty('--scrollbar', `${isBlocked ? innerWidth - page.clientWidth : 0}px`)
  page.classList.toggle('dialog-open', isBlocked)
  document.getElementById('app')?.toggleAttribute('inert', isBlocked)
  if (isBlocked) document.addEventListener('keydown', closeByEscape)
  else document.removeEventListener('keydown', closeByEscape)
}

watch(dialogIsOpen, blockPage, { flush: 'post' })
watch(drawerIsOpen, open => document.documentElement.classList.toggle('drawer-open', open), { flush: 'post' })
