import { now } from '../clock'
import { db } from '../store/store'

const EXAMPLES = [
  { name: 'Ana', surname: 'Ejemplo', gender: 'female', services: ['Entrenamiento'], mode: 'remote' },
  {
    ...{ name: 'Marcos', surname: 'Ejemplo', gender: 'male', mode: 'presential' },
    services: ['Entrenamiento', 'Nutrición'],
  },
]

/** Somebody to try things with, for a professional who has just arrived. */
export const writeDemoClients = (professionalId: string) => {
  for (const { mode, ...personalData } of EXAMPLES) {
    const compliance = { day: 0, week: 0, month: 0 }
    db.Clients.insert({
      createdAt: now(),
      tags: [],
      personalData: { ...personalData, demo: true },
      subscriptionData: {
        professionalId,
        collaboratorId: [professionalId],
        status: 'active',
        mode,
        compliance,
      },
    })
  }
}
