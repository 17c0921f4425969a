import { createApp } from 'vue'
import { overlays } from '../dialogs/overlays'
import MessageRegion from './MessageRegion.vue'

let region: HTMLElement | undefined

/** Messages live beside the application, so that they outlive its pages. */
export const showMessages = () => {
  if (region?.isConnected) return
  region = overlays().appendChild(document.createElement('div'))
  createApp(MessageRegion).mount(region)
}
