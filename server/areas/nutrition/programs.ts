import { LONGEST_LIST } from '@/both/contract/lists'
import { mayEditNutritionProgram } from '@/both/libraryRules'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../rights/refuse'
import { forTeam, professionalSide } from '../../rights/rights'
import { db } from '../../store/store'
import { inLibrary, inLists, libraryKind, listOf } from '../library'
import { readablePlan } from './plans'
import { embedPlans } from './programPlans'

const programs = libraryKind('ProgramsNutrition', {
  check(program, caller, before) {
    if (before && !mayEditNutritionProgram(before, professionalSide(caller))) refuse('notAllowed')
    Object.assign(
      program,
      embedPlans(program, before?.plans, ({ _id }) => readablePlan(caller, _id)),
    )
  },
})

export const methods = defineMethods({
  addProgramNutriPrivate: programs.add,
  updateProgramNutri: programs.update,
  removeProgramNutri: programs.remove,
  duplicateProgramNutri: programs.copy,
})

const IN_LISTS = { fields: { program: 0, plans: 0 } } as const
const WITHOUT_MEALS = { fields: { plans: 0 } } as const

export const publications = definePublications({
  allProgramsNutrition: listOf('ProgramsNutrition', {
    find: caller => db.ProgramsNutrition.find(inLists(caller, true), IN_LISTS),
    all: caller =>
      db.ProgramsNutrition.find(inLists(caller, true), { ...WITHOUT_MEALS, limit: LONGEST_LIST }),
  }),
  programNutritionById: (caller, _id) =>
    forTeam(caller, team => ({
      ProgramsNutrition: db.ProgramsNutrition.find({ _id, ...inLibrary(team, true) }, WITHOUT_MEALS),
    })),
  planOfProgramNutrition: (caller, _id, version) =>
    forTeam(caller, team => {
      const program = db.ProgramsNutrition.findOne({ _id, ...inLibrary(team, true) })
      const plan = program?.plans?.[version]
      return { ProgramsNutrition: plan ? [{ _id, plans: { [version]: plan } } as never] : [] }
    }),
})
