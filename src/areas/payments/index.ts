import { defineAsyncComponent } from 'vue'

/** The card payments of a client, with refunds. */
export const ClientInvoices = defineAsyncComponent(() => import('./InvoiceList.vue'))
/** The payments of a client that were not made by card in this application, such as cash or bank transfers. */
export const ClientReceipts = defineAsyncComponent(() => import('./ReceiptList.vue'))
/** Explains card payments to trainers who have no payment account yet, and lets them create one. */
export const ConnectInvitation = defineAsyncComponent(() => import('./ConnectInvitation.vue'))
/**
 * Stores the payment account that the user has just created. Call this function on every page to which the card
 * provider sends users back.
 */
export { finishConnection } from './connectAccount'
/** The card form. Its `confirmCardSetup` sends the card to the provider. */
export const CardField = defineAsyncComponent(() => import('./card/CardField.vue'))
export type { CardInput } from './card/cardInput'
/** Opens the payment page for products that the platform itself sells to trainers. */
export { openHostedCheckout } from './card/hostedCheckout'
