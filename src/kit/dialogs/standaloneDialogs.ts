import { createApp, type App, type Component } from 'vue'
import { inForeground } from '@/core/connection'
import { showError, showLoadErrors } from '../messages/showError'
import type { DialogId } from '.'
import { overlays } from './overlays'
import { closeAllDialogs, closeDialog, openDialog } from './stack'

interface StandaloneDialog {
  region: HTMLElement
  app?: App
}
const standaloneDialogs = new Map<DialogId, StandaloneDialog>()

/**
 * Opens a dialog that is not part of a screen's template. The code of the dialog is loaded at the first opening, and
 * mounted as a separate Vue application.
 */
export const openStandaloneDialog = async (id: DialogId, load: () => Promise<{ default: Component }>) => {
  openDialog(id)
  if (standaloneDialogs.get(id)?.region.isConnected) return
  const entry: StandaloneDialog = { region: overlays().appendChild(document.createElement('div')) }
  standaloneDialogs.set(id, entry)
  try {
    const { default: dialog } = await inForeground(load())
    if (standaloneDialogs.get(id) !== entry) return
    entry.app = createApp(dialog)
    showLoadErrors(entry.app)
    // Without a prefix, the fields of the dialog could have the same ids as fields of the page.
    entry.app.config.idPrefix = id
    entry.app.mount(entry.region)
  } catch (error) {
    standaloneDialogs.delete(id)
    entry.region.remove()
    void closeDialog(id)
    showError(error)
  }
}

/**
 * Closes all dialogs, and unmounts the dialogs of `openStandaloneDialog`. Called when the user signs out, so that the
 * next user does not see the input in these dialogs.
 */
export const endDialogs = () => {
  closeAllDialogs()
  for (const { app, region } of standaloneDialogs.values()) {
    app?.unmount()
    region.remove()
  }
  standaloneDialogs.clear()
}
