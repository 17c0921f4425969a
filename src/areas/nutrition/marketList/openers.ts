import { shallowRef } from 'vue'
import { openBeside } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    newPrintMarketListModal: true
  }
}

/** The client whose plans are shopped for. */
export const shopperId = shallowRef<string>()
/** Asks for how many days of which plans, and prints or mails what has to be bought for them. */
export const openMarketList = (clientId: string) => {
  shopperId.value = clientId
  void openBeside('newPrintMarketListModal', () => import('./newPrintMarketListModal.vue'))
}
