import type { NutritionProgram, PlanTask } from '@/both/contract/nutritionPrograms'
import { addWeek, type ProgramWeek } from '@/both/programWeeks'
import { embedPlans } from '../areas/nutrition/programPlans'
import { db } from '../store/store'
import { COLLABORATORS, daysFromNow, PROFESSIONAL } from './core'

const [TRAINING, REST, MORE, SHARED] = [
  'sampleNutrition',
  'sampleNutritionRest',
  'sampleNutritionColleague',
  'sampleNutritionShared',
]

interface Sample extends Partial<NutritionProgram> {
  name: string
  /** For each week, a list with the ids of one plan per day. */
  weeks: string[][]
}
const WEEK = [TRAINING, REST, TRAINING, REST, TRAINING, MORE, REST]
const SAMPLES: { [id: string]: Sample } = {
  Load: {
    name: 'Definición en cuatro semanas',
    description:
      'Tres días de entrenamiento y el resto de descanso.\nEl sábado, comida libre dentro de un orden.',
    weeks: [WEEK, WEEK, WEEK, WEEK.with(5, TRAINING)],
  },
  Colleague: {
    name: 'Dos semanas de volumen para quien viaja entre semana y solo cocina los fines de semana',
    description: '',
    weeks: [Array(7).fill(MORE), Array(7).fill(MORE)],
    owner: COLLABORATORS[0]!,
    ownerName: 'Diego Navarro',
  },
  Shared: {
    name: 'Una semana equilibrada',
    description: 'De la biblioteca común.',
    weeks: [Array(7).fill(SHARED)],
    owner: 'senvara',
    ownerName: 'Senvara',
    team: undefined,
    public: true,
  },
}

const weeksOf = (program: string, weeks: string[][]) =>
  weeks.reduce<ProgramWeek<PlanTask>[]>(
    (all, plans, week) =>
      addWeek(
        all,
        plans.map((_id, day) => [
          { id: `${program}${7 * week + day}`, type: 'nutriPlan', title: '', nutriPlan: { _id } },
        ]),
      ),
    [],
  )

export function writeNutritionPrograms() {
  Object.entries(SAMPLES).forEach(([id, { weeks, ...sample }], at) => {
    const program: NutritionProgram = {
      _id: `sampleNutritionProgram${id}`,
      description: '',
      weeksCounter: 0,
      program: { weeks: weeksOf(id, weeks) },
      owner: PROFESSIONAL,
      ownerName: 'Laura Moreno Gil',
      team: PROFESSIONAL,
      public: false,
      removed: false,
      createdAt: daysFromNow(-40 + at),
      updatedAt: daysFromNow(-30),
      ...sample,
    }
    const held = embedPlans(program, undefined, ({ _id }) => db.NutritionPlans.findOne(_id)!)
    db.ProgramsNutrition.insert({ ...program, ...held })
  })
}
