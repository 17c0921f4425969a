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

const question = (question: string) => ({ question })

/**
 * Writes tags with their automations. Also writes a form and a group of nutrition plans, which automations can give to
 * clients.
 */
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
  db.GroupsPlanNutri.insert({
    ...ofTeam,
    _id: 'sampleNutritionGroup',
    name: 'Definición',
    createdAt: daysFromNow(-30),
    description: 'Para alternar según se entrene o no.',
    planes: [
      { id: 'sampleNutrition', name: 'Día de entrenamiento' },
      { id: 'sampleNutritionRest', name: 'Día de descanso' },
    ],
  })
  const habits = ['¿Cuántas comidas haces al día?', '¿Cuántas horas duermes?'].map(question)
  db.Forms.insert({ ...ofTeam, _id: 'sampleFormHabits', name: 'Hábitos y descanso', questions: habits })
}
