import { createApp, type App, type Component } from 'vue'
import { inForeground } from '@/core/connection'
import { showRefusal, showLoadErrors } from '../messages/refusal'
import type { DialogId } from '.'
import { overlays } from './overlays'
import { closeAllDialogs, closeDialog, openDialog } from './stack'

interface Place {
  region: HTMLElement
  app?: App
}
const places = new Map<DialogId, Place>()

/**
 * Opens a dialog that is not part of a screen's template. Its code is loaded at the first opening, and mounted as a Vue
 * application of its own, beside the main one.
 */
export const openStandaloneDialog = async (id: DialogId, load: () => Promise<{ default: Component }>) => {
  openDialog(id)
  if (places.get(id)?.region.isConnected) return
  const place: Place = { region: overlays().appendChild(document.createElement('div')) }
  places.set(id, place)
  try {
    const { default: dialog } = await inForeground(load())
    if (places.get(id) !== place) return
    place.app = createApp(dialog)
    showLoadErrors(place.app)
    // Without a prefix, the fields of the dialog could have the same ids as fields of the page.
    place.app.config.idPrefix = id
    place.app.mount(place.region)
  } catch (error) {
    places.delete(id)
    place.region.remove()
    void closeDialog(id)
    showRefusal(error)
  }
}

/**
 * Closes all dialogs, and unmounts those of `openStandaloneDialog`. Called when the user signs out: the next user must
 * not find what was typed there.
 */
export const endDialogs = () => {
  closeAllDialogs()
  for (const { app, region } of places.values()) {
    app?.unmount()
    region.remove()
  }
  places.clear()
}
