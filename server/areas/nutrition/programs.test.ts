import { afterAll, beforeAll, expect, it } from 'vitest'
import type { PlanTask } from '@/both/contract/nutritionPrograms'
import { versionOf } from '@/both/plannedPlans'
import { addWeek, tasksByDay } from '@/both/programWeeks'
import { PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const PLAN = 'sampleNutrition'
const task = (id: string, planId = PLAN): PlanTask => ({
  id,
  type: 'nutriPlan',
  title: '',
  nutriPlan: { _id: planId },
})
const content = (...tasks: PlanTask[]) => ({
  name: 'Verano',
  description: '',
  program: { weeks: addWeek<PlanTask>([], [tasks]) },
})
const stored = (id: string) => db.ProgramsNutrition.findOne(id)!
const tasksIn = (id: string) => tasksByDay([...stored(id).program!.weeks]).flat()

it('stores each plan of a program once, as it was when it was added', async () => {
  const { owner } = server
  const { _id } = await owner.call('addProgramNutriPrivate', content(task('one'), task('two')))
  const { name, meals } = db.NutritionPlans.findOne(PLAN)!
  expect(tasksIn(_id).map(({ title }) => title)).toEqual([name, name])
  expect(Object.values(stored(_id).plans!).map(plan => plan.meals)).toEqual([meals])
  expect(stored(_id)).toMatchObject({ weeksCounter: 1, team: PROFESSIONAL, public: false })

  transaction(() =>
    db.NutritionPlans.change(PLAN, plan => Object.assign(plan, { name: 'Otra', updatedAt: new Date(0) })),
  )
  const again = content(...tasksIn(_id), task('three'))
  await owner.call('updateProgramNutri', again, _id, content(...tasksIn(_id)))
  expect(tasksIn(_id).map(({ title }) => title)).toEqual([name, name, 'Otra'])
  expect(tasksIn(_id).map(({ nutriPlan }) => stored(_id).plans![versionOf(nutriPlan)]!.name)).toEqual([
    name,
    name,
    'Otra',
  ])
})

it('saves a program with a plan that was deleted from the library meanwhile', async () => {
  const { owner, stranger } = server
  const planId = await owner.call('duplicateNutritionPlan', PLAN)
  const { name, meals } = db.NutritionPlans.findOne(planId as string)!
  const { _id } = await owner.call('addProgramNutriPrivate', content())
  await owner.call('removeNutritionPlan', planId as string)
  const laidOut = content(task('one', planId as string))
  await owner.call('updateProgramNutri', laidOut, _id, content())
  expect(Object.values(stored(_id).plans!)).toMatchObject([{ name, meals }])
  expect(await codeOf(stranger.call('addProgramNutriPrivate', laidOut))).toBe('notFound')
})

it('refuses plans of other teams, and makes the caller the owner of a copied program', async () => {
  const { owner, collaborator, stranger } = server
  expect(await codeOf(stranger.call('addProgramNutriPrivate', content(task('one'))))).toBe('notFound')
  const copyId = await owner.call('duplicateProgramNutri', 'sampleNutritionProgramShared')
  expect(stored(copyId)).toMatchObject({
    name: 'Una semana equilibrada - copia',
    owner: PROFESSIONAL,
    team: PROFESSIONAL,
    public: false,
    plans: stored('sampleNutritionProgramShared').plans,
  })
  expect(await codeOf(collaborator.call('removeProgramNutri', copyId))).toBe('notAllowed')
  expect(await codeOf(stranger.call('updateProgramNutri', content(), copyId))).toBe('notFound')
  const colleagues = 'sampleNutritionProgramColleague'
  expect(await codeOf(owner.call('updateProgramNutri', content(), colleagues))).toBe('notAllowed')
  await collaborator.call('updateProgramNutri', content(), colleagues)
})

it('shortens the name of a copy if necessary, so that the copy can be edited', async () => {
  const { owner } = server
  const { _id } = await owner.call('addProgramNutriPrivate', { ...content(), name: 'Verano '.repeat(28) })
  const copyId = await owner.call('duplicateProgramNutri', _id)
  const { name } = stored(copyId)
  expect(name).toMatch(/ - copia$/)
  await owner.call('updateProgramNutri', content(), copyId, { ...content(), name })
  expect(stored(copyId).name).toBe('Verano')
})
