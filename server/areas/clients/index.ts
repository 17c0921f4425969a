export { giveTags, runAutomations, tagNamed } from './automations'
export { offerPlan, sendAccess } from './clientAccess'
export { addClient, carersIn, insertClient } from './newClients'
