import { createApp, type App, type Component } from 'vue'
import { inForeground } from '@/core/connection'
import { showRefusal, tellMissingParts } from '../messages/refusal'
import type { DialogId } from '.'
import { overlays } from './overlays'
import { closeAllDialogs, closeDialog, openDialog } from './stack'

interface Place {
  region: HTMLElement
  app?: App
}
const places = new Map<DialogId, Place>()

/**
 * Opens a dialog that no screen has to hold: it stands beside the application, and is loaded when it is first
 * opened.
 */
export const openBeside = async (id: DialogId, load: () => Promise<{ default: Component }>) => {
  openDialog(id)
  if (places.get(id)?.region.isConnected) return
  const place: Place = { region: overlays().appendChild(document.createElement('div')) }
  places.set(id, place)
  try {
    const { default: dialog } = await inForeground(load())
    if (places.get(id) !== place) return
    place.app = createApp(dialog)
    tellMissingParts(place.app)
    // Else its fields would share their ids with those of the page.
    place.app.config.idPrefix = id
    place.app.mount(place.region)
  } catch (error) {
    places.delete(id)
    place.region.remove()
    void closeDialog(id)
    showRefusal(error)
  }
}

/** Closes whatever is open, and forgets what was typed there: whoever comes next begins anew. */
export const endDialogs = () => {
  closeAllDialogs()
  for (const { app, region } of places.values()) {
    app?.unmount()
    region.remove()
  }
  places.clear()
}
