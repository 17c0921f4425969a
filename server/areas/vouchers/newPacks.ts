type Payer = (clientId: string) => void
const payers: Payer[] = []

/** For what waits until the client has sessions again. */
export const onNewPack = (pay: Payer) => void payers.push(pay)

/** Belongs into the transaction in which a client gets sessions, or more time for them. */
export const tellNewPack: Payer = clientId => payers.forEach(pay => pay(clientId))
