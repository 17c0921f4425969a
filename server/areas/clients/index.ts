export { giveTags, runAutomations, tagNamed } from './automations'
export { sendAccess } from './clientAccess'
export { addClient, carersIn, insertClient } from './newClients'
