import { createApp } from 'vue'
import { overlays } from '../dialogs/overlays'
import MessageRegion from './MessageRegion.vue'

let region: HTMLElement | undefined

/**
 * Mounts the region for messages if it is missing. It is beside the application, so messages stay when the page
 * changes.
 */
export const showMessages = () => {
  if (region?.isConnected) return
  region = overlays().appendChild(document.createElement('div'))
  createApp(MessageRegion).mount(region)
}
