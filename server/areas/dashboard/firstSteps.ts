import { FIRST_STEPS, type FirstStep } from '@/both/contract/dashboard'
import { membersOf } from '../../connection/rights'
import { db } from '../../store/store'
import { inLibrary } from '../library'
import { NO_EXAMPLE } from '../sharing'

const IS_TAKEN: Record<FirstStep, (team: string) => boolean> = {
  client: team =>
    isThere(db.Clients.findOne({ 'subscriptionData.professionalId': team, ...NO_EXAMPLE })) ||
    isThere(db.Guests.findOne({ professionalId: team, type: 'client' })),
  workout: team => isThere(db.Workouts.findOne(inLibrary(team))),
  nutrition: team => isThere(db.NutritionPlans.findOne(inLibrary(team))),
  session: team => {
    const ofTeam = { owner: { $in: membersOf(team) } }
    return isThere(db.LiveSessions.findOne(ofTeam)) || isThere(db.Appointments.findOne(ofTeam))
  },
  plan: team => isThere(db.SubscriptionPlans.findOne({ owner: team })),
  team: team =>
    membersOf(team).length > 1 || isThere(db.Guests.findOne({ professionalId: team, type: 'collaborator' })),
}

const isThere = (found: unknown) => found !== undefined

export const firstStepsDone = (team: string) => FIRST_STEPS.filter(step => IS_TAKEN[step](team))
