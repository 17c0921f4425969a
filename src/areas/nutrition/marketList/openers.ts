import { shallowRef } from 'vue'
import { openStandaloneDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    newPrintMarketListModal: true
  }
}

/** The id of the client for whose plans the shopping list is made. */
export const shopperId = shallowRef<string>()
/**
 * Opens the dialog that makes a shopping list: the user says for how many days of each plan, then prints or mails it.
 */
export const openMarketList = (clientId: string) => {
  shopperId.value = clientId
  void openStandaloneDialog('newPrintMarketListModal', () => import('./newPrintMarketListModal.vue'))
}
