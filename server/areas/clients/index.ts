export { archiveAfter, settleArchivings } from './archiving'
export { assignCarers } from './carers'
export { careOf, clientsInCare } from './careTimes'
export { giveTags, runAutomations, tagNamed, tagsOfLink } from './automations'
export { offerPlan, sendAccess } from './clientAccess'
export {
  announceClient,
  announceCrowd,
  announcePurchase,
  announceReturn,
  inviteClient,
  offerNewStart,
} from './clientMails'
export { removeClient } from './clientRemoval'
export { endPayment } from './clients'
export { tellPlanNews, tellServiceStart } from './planMails'
export { keepApart } from './unconfirmedClients'
export { addClient, carersIn, insertClient, sealerOf } from './newClients'
