/**
 * Shows the expected result of a call before the server has answered. This works for methods whose code page and server
 * share (`src/both/methods`): the page runs the method on a layer above its cached documents, and removes the layer
 * when the real result has arrived. `calls.ts` loads this file with the first call.
 */
import { idsFrom } from '@/both/ids'
import { sharedMethods } from '@/both/methods'
import type { Person, MethodContext } from '@/both/methods/define'
import { endPrediction, predict as predictOnLayer } from '@/collections/cache'
import { client, professional, role } from '../whoAmI'
import { accounts } from './accounts'

type MethodBody = (setting: MethodContext, ...args: unknown[]) => unknown

let lastLayer = 0

const currentCaller = (): Person => {
  const own = professional.value
  return {
    userId: accounts.userId.value,
    role: role.value,
    professional: own,
    client: client.value,
    teamId:
      own?.subscriptionData?.teamProfessional ?? own?._id ?? client.value?.subscriptionData.professionalId,
  }
}

/**
 * Shows the expected result of a call, and returns a function that removes this result again. Does nothing and returns
 * undefined if only the server has the code of the method.
 */
export const predict = (name: string, args: unknown[], callId: string) => {
  const body = (sharedMethods as Record<string, MethodBody>)[name]
  if (!body) return undefined
  const layer = ++lastLayer
  const caller = currentCaller()
  predictOnLayer(layer, db => body({ db, caller, newId: idsFrom(callId), now: new Date() }, ...args))
  return () => endPrediction(layer)
}
