import type { Automation } from '@/both/contract/automations'
import { db } from '../store/store'
import { COLLABORATORS, daysFromNow, PROFESSIONAL } from './core'

const ofTeam = {
  owner: PROFESSIONAL,
  ownerName: 'Laura Moreno Gil',
  team: PROFESSIONAL,
  removed: false,
  createdAt: daysFromNow(-90),
}

const TAGS: [name: string, automations: Automation[]][] = [
  [
    'online',
    [
      {
        id: 'welcome',
        type: 'iniChat',
        message: '¡Bienvenida a tu entrenamiento online! Cualquier duda, aquí me tienes.',
      },
      { id: 'limit', type: 'limitChat', numLimitChat: '30' },
    ],
  ],
  ['presencial', []],
  ['pérdida de peso', [{ id: 'form', type: 'autoForm', formId: ['sampleFormHabits'] }]],
  [
    'fuerza',
    [
      { id: 'trainer', type: 'collaborator', collaboratorId: [COLLABORATORS[0]!] },
      { id: 'program', type: 'workoutProgram', programId: 'sampleProgramStrength', startDate: 'nextMondayP' },
    ],
  ],
  ['maratón 2027', []],
  ['embarazo y posparto', []],
]

const PLANS: [name: string, price: number, frecuency: string][] = [
  ['Entrenamiento online', 49, '1'],
  ['Fuerza en 12 semanas', 129.5, '3'],
  ['Nutrición', 35, '1'],
  ['Entrenamiento y nutrición', 75, '1'],
  ['Runners', 39.9, '1'],
]

const question = (question: string) => ({ question })

/** Tags with automations, and what the automations of tags and plans can give. */
export function writeTags() {
  TAGS.forEach(([name, automations], index) =>
    db.Tags.insert({
      _id: `sampleTag${index + 1}`,
      name,
      automations,
      type: 'client',
      professionalId: PROFESSIONAL,
      createdAt: daysFromNow(-60 + 7 * index),
    }),
  )
  PLANS.forEach(([name, price, frecuency], index) =>
    db.SubscriptionPlans.insert({
      _id: `samplePlan${index + 1}`,
      name,
      price,
      frecuency,
      currency: 'eur',
      trialPeriod: false,
      automations: [],
      owner: PROFESSIONAL,
      removed: false,
      updatedAt: daysFromNow(-index),
    }),
  )
  db.GroupsPlanNutri.insert({ ...ofTeam, _id: 'sampleNutritionGroup', name: 'Definición', planes: [] })
  const habits = ['¿Cuántas comidas haces al día?', '¿Cuántas horas duermes?'].map(question)
  db.Forms.insert({ ...ofTeam, _id: 'sampleFormHabits', name: 'Hábitos y descanso', questions: habits })
}
