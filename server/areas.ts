import * as accounts from './accounts'
import * as accountsOnboarding from './accountsOnboarding'
import * as accountsPassword from './accountsPassword'
import * as accountsSignUp from './accountsSignUp'
import * as automations from './automationCalls'
import * as clientRecord from './clientRecord'
import * as clients from './clients'
import * as core from './core'
import * as invoices from './invoices'
import * as leads from './leads'
import type { MethodTable } from './methods'
import * as newClients from './newClients'
import * as notes from './notes'
import type { PublicationTable } from './publications'
import * as receipts from './receipts'
import * as tags from './tags'

// Every area's methods and publications come together here; one that the contract names and no area holds
// does not compile.
export const methods: MethodTable = {
  ...accounts.methods,
  ...accountsSignUp.methods,
  ...accountsPassword.methods,
  ...accountsOnboarding.methods,
  ...core.methods,
  ...clientRecord.methods,
  ...notes.methods,
  ...clients.methods,
  ...leads.methods,
  ...newClients.methods,
  ...invoices.methods,
  ...receipts.methods,
  ...tags.methods,
  ...automations.methods,
}
export const publications: PublicationTable = {
  ...accountsSignUp.publications,
  ...core.publications,
  ...clientRecord.publications,
  ...notes.publications,
  ...receipts.publications,
  ...tags.publications,
  ...automations.publications,
  ...clients.publications,
  ...leads.publications,
}
