import { createApp, type Component } from 'vue'
import { connection, inForeground } from '@/core/connection'
import { t } from '@/i18n'
import { showRefusal } from '../messages/refusal'
import { toast } from '../messages/toasts'
import type { DialogId } from '.'
import { overlays } from './overlays'
import { closeDialog, openDialog } from './stack'

const regions = new Map<DialogId, HTMLElement>()

/**
 * Opens a dialog that no screen has to hold: it stands beside the application, and is loaded when it is first
 * opened.
 */
export const openBeside = async (id: DialogId, load: () => Promise<{ default: Component }>) => {
  openDialog(id)
  if (regions.get(id)?.isConnected) return
  const region = overlays().appendChild(document.createElement('div'))
  regions.set(id, region)
  try {
    const app = createApp((await inForeground(load())).default)
    // Else its fields would share their ids with those of the page.
    app.config.idPrefix = id
    app.mount(region)
  } catch (error) {
    regions.delete(id)
    region.remove()
    void closeDialog(id)
    if (connection.state.value === 'online') showRefusal(error)
    else toast(t('kit.dialog.NOTOPENED'), { kind: 'error' })
  }
}
