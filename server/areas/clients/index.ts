export { archiveAfter, clearOutdatedArchivings } from './archiving'
export { assignCarers } from './carers'
export { careOf, clientsInCare, moveFirstPayments } from './careTimes'
export { giveTags, runAutomations, tagNamed, findPermittedTags } from './automations'
export { offerPlan, sendAccess } from './clientAccess'
export {
  announceClient,
  announceTooManyClients,
  announcePurchase,
  announceReturn,
  announceStay,
  inviteClient,
  offerNewStart,
} from './clientMails'
export { removeClient } from './clientRemoval'
export { cancelPlan } from './clients'
export { tellPlanNews, tellServiceStart } from './planMails'
export { endFormerLimit, givePlanLimit } from './productLimits'
export { markUnconfirmed } from './unconfirmedClients'
export { addClient, carersIn, insertClient, findSignerRole } from './newClients'
