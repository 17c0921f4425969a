import type { Language } from '@/both/contract/core'
import { weightMetric } from '@/both/newClientRecord'
import { now } from '../../time/clock'
import { db } from '../../store/store'
import { serverText } from '../../texts'

const EXAMPLES = [
  { name: 'Ana', gender: 'female', services: ['Entrenamiento'], mode: 'remote' },
  { name: 'Marcos', gender: 'male', services: ['Entrenamiento', 'Nutrición'], mode: 'presential' },
]

/** Adds sample clients, so that a new professional can try the application. */
export const writeDemoClients = (professionalId: string, language: Language = 'es') => {
  for (const { mode, ...personalData } of EXAMPLES) {
    db.Clients.insert({
      createdAt: now(),
      tags: [],
      personalData: { ...personalData, surname: serverText('accounts.exampleSurname')[language], demo: true },
      subscriptionData: {
        professionalId,
        collaboratorId: [professionalId],
        status: 'active',
        mode,
      },
      evolution: { metrics: [weightMetric(language, now())] },
    })
  }
}
