export { giveTags, runAutomations, tagNamed } from './automations'
export { offerPlan, sendAccess } from './clientAccess'
export { announceClient, announcePurchase } from './clientMails'
export { addClient, carersIn, insertClient } from './newClients'
