import { createApp } from 'vue'
import { overlays } from '../dialogs/overlays'
import MessageRegion from './MessageRegion.vue'

let region: HTMLElement | undefined

/**
 * Mounts the region for messages if it is missing. The region is outside of the application's own element, so messages
 * stay when the page changes.
 */
export const showMessages = () => {
  if (region?.isConnected) return
  region = overlays().appendChild(document.createElement('div'))
  createApp(MessageRegion).mount(region)
}
