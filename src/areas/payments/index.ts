import { defineAsyncComponent } from 'vue'

/** What a client has paid by card, with refunds. */
export const ClientInvoices = defineAsyncComponent(() => import('./InvoiceList.vue'))
/** What a client has paid without the card provider. */
export const ClientReceipts = defineAsyncComponent(() => import('./ReceiptList.vue'))
/** Leads whoever has no account for card payments yet to one. */
export const ConnectInvitation = defineAsyncComponent(() => import('./ConnectInvitation.vue'))
/** For screens that the card provider sends people back to. */
export { finishConnection } from './connectAccount'
/** For buyers: its `confirmCardSetup` hands the card to the provider. */
export const CardField = defineAsyncComponent(() => import('./card/CardField.vue'))
export type { CardInput } from './card/cardInput'
/** For what the platform itself sells. */
export { openHostedCheckout } from './card/hostedCheckout'
