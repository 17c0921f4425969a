import { shallowRef } from 'vue'
import { openStandaloneDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    newPrintMarketListModal: true
  }
}

/** The id of the client whose plans the shopping list is for. */
export const marketListClientId = shallowRef<string>()
/**
 * Opens the dialog for a shopping list. The user enters a number of days for each plan, then prints or mails the list.
 */
export const openMarketList = (clientId: string) => {
  marketListClientId.value = clientId
  void openStandaloneDialog('newPrintMarketListModal', () => import('./newPrintMarketListModal.vue'))
}
