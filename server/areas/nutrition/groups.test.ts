import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Automation } from '@/both/contract/automations'
import { clientId, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { giveNutrition } from './groups'
import { plansOf } from './givenPlans'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const [TRAINING, REST] = ['sampleNutrition', 'sampleNutritionRest']
const namesOf = (client: string) => plansOf(db.Clients.findOne(client)!).map(({ name }) => name)

it('gives the plans of a group in its order and with its names, without removed plans', async () => {
  const { owner, collaborator, stranger } = server
  const planes = [
    { id: REST, name: 'Domingo' },
    { id: TRAINING, name: 'Lunes' },
    { id: REST, name: 'Martes' },
  ]
  const groupId = await owner.call('addGroupNutriPlan', planes, 'Semana de carga', 'Tres días')
  expect(db.GroupsPlanNutri.findOne(groupId)).toMatchObject({
    name: 'Semana de carga',
    team: PROFESSIONAL,
    planes,
  })
  expect(await owner.call('addGroupNutritionToClient', groupId, clientId(3))).toHaveLength(3)
  expect(namesOf(clientId(3))).toEqual(['Domingo', 'Lunes', 'Martes'])

  await owner.call('removeNutritionPlan', TRAINING)
  await owner.call('addGroupNutritionToClient', groupId, clientId(4))
  expect(namesOf(clientId(4))).toEqual(['Domingo', 'Martes'])
  // A plan that was removed from the library stays in the group, even if the group is changed.
  await owner.call('updateGroupNutrition', {
    id: groupId,
    name: 'Otra',
    description: '',
    planes: planes.toReversed(),
  })
  expect(db.GroupsPlanNutri.findOne(groupId)!.planes.map(({ name }) => name)).toEqual([
    'Martes',
    'Lunes',
    'Domingo',
  ])

  expect(await codeOf(collaborator.call('removeGroupPlan', groupId))).toBe('notAllowed')
  expect(await codeOf(stranger.call('removeGroupPlan', groupId))).toBe('notFound')
  const copyId = await collaborator.call('duplicateGroupNutritionPlan', groupId)
  expect(db.GroupsPlanNutri.findOne(copyId)!.name).toBe('Otra - COPIA')
  await collaborator.call('removeGroupPlan', copyId)
})

it('gives the plans and groups that an automation names only once, also by a group’s older name', async () => {
  const group = {
    team: PROFESSIONAL,
    owner: PROFESSIONAL,
    removed: false,
    planes: [{ id: REST, name: 'Del grupo' }],
  }
  transaction(() => {
    db.GroupsPlanNutri.insert({ ...group, _id: 'newGroup', name: 'Nuevo' })
    db.GroupsPlanNutri.insert({ ...group, _id: `Plan_base_${PROFESSIONAL}`, name: 'Plan_base' })
    giveNutrition(clientId(5), [REST, 'newGroup', 'Grupo - Plan base', 'gone'])
  })
  const { name } = db.NutritionPlans.findOne(REST)!
  expect(namesOf(clientId(5))).toEqual([name, 'Del grupo', 'Del grupo'])

  // If the tag is removed and added again, the client keeps the same plans.
  transaction(() => giveNutrition(clientId(5), [REST, 'newGroup', 'Grupo - Plan base']))
  expect(namesOf(clientId(5))).toHaveLength(3)

  // Taking a plan from many clients does not affect copies that came with a group.
  const removal = { libraryEventId: REST, type: 'nutritionPlan' as const, date: new Date(), selectedTags: [] }
  await server.owner.call('removeClientCalEvents', { ...removal, clientsId: [clientId(5)] })
  expect(namesOf(clientId(5))).toEqual(['Del grupo', 'Del grupo'])
})

it('lists the subscriptions, products and tags that give an item automatically, also in a group', async () => {
  const { owner, stranger } = server
  const groupNutrition = (id: string) => [{ type: 'groupNutrition' as const, groupId: [id] }]
  const tag = (name: string, automations: Automation[], professionalId = PROFESSIONAL) =>
    db.Tags.insert({ name, type: 'client', professionalId, automations, createdAt: new Date() })
  transaction(() => {
    tag('directa', groupNutrition('sampleNutritionRest'))
    tag('por el grupo', groupNutrition('newGroup'))
    tag('como antes', groupNutrition('Grupo - Plan base'))
    tag('de otros', groupNutrition('sampleNutritionRest'), 'another')
    tag('con formulario', [{ type: 'autoForm', formId: ['sampleForm'] }])
    const { _id } = db.SubscriptionPlans.findOne({ owner: PROFESSIONAL, removed: { $ne: true } })!
    db.SubscriptionPlans.change(_id, plan => {
      Object.assign(plan, { name: 'Oro', automations: groupNutrition('newGroup') })
    })
  })
  const namesFor = async (id: string) => (await owner.call('automaticGivers', id)).map(({ name }) => name)
  expect(await namesFor(REST)).toEqual(['Oro', 'directa', 'por el grupo', 'como antes'])
  expect(await namesFor('sampleForm')).toEqual(['con formulario'])
  expect(await stranger.call('automaticGivers', REST)).toEqual([])
})

it('hides the owner’s items from collaborators without permission, except their clients’ programs', async () => {
  const { collaborator } = server
  const ofOwner = { owner: PROFESSIONAL, team: PROFESSIONAL, public: false, removed: false }
  const known = db.NutritionPlans.findOne({ team: PROFESSIONAL })!
  const mine = db.Clients.find({ 'subscriptionData.collaboratorId': COLLABORATORS[0]! })[0]!
  transaction(() => {
    db.Professionals.change(PROFESSIONAL, ({ preferences }) => {
      preferences!.colab = { ...preferences!.colab, contentAccess: false }
    })
    db.NutritionPlans.insert({ ...known, ...ofOwner, _id: 'ownersPlan' })
    db.GroupsPlanNutri.insert({ ...ofOwner, _id: 'ownersGroup', name: 'De la casa', planes: [] } as never)
    for (const _id of ['ownersProgram', 'followed'])
      db.Programs.insert({ ...ofOwner, _id, name: _id, program: { weeks: [] } } as never)
    db.Clients.change(mine._id, client => {
      client.programs = [{ ...client.programs?.[0], idProgram: 'followed' } as never]
    })
  })
  const planes = [{ id: 'ownersPlan', name: 'Mío' }]
  const refused = [
    collaborator.call('addGroupNutriPlan', planes, 'Propio', ''),
    collaborator.call('addGroupNutritionToClient', 'ownersGroup', mine._id),
  ]
  expect(await Promise.all(refused.map(codeOf))).toEqual(['notFound', 'notFound'])
  await collaborator.subscribe('nutritionPlanById', 'ownersPlan')
  for (const programId of ['ownersProgram', 'followed'])
    await collaborator.subscribe('programById', { programId })
  const read = [...collaborator.documents('NutritionPlans'), ...collaborator.documents('Programs')]
  expect(read.map(({ _id }) => _id)).toEqual(['followed'])
})
