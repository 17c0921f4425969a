import * as accounts from './accounts'
import * as core from './core'
import type { MethodTable } from './methods'
import type { PublicationTable } from './publications'

// Every area's methods and publications come together here; one that the contract names and no area holds
// does not compile.
export const methods: MethodTable = { ...accounts.methods, ...core.methods }
export const publications: PublicationTable = { ...core.publications }
