import * as accounts from './accounts'
import * as accountsOnboarding from './accountsOnboarding'
import * as accountsPassword from './accountsPassword'
import * as accountsSignUp from './accountsSignUp'
import * as core from './core'
import type { MethodTable } from './methods'
import type { PublicationTable } from './publications'

// Every area's methods and publications come together here; one that the contract names and no area holds
// does not compile.
export const methods: MethodTable = {
  ...accounts.methods,
  ...accountsSignUp.methods,
  ...accountsPassword.methods,
  ...accountsOnboarding.methods,
  ...core.methods,
}
export const publications: PublicationTable = { ...accountsSignUp.publications, ...core.publications }
