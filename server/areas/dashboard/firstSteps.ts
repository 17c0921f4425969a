import { FIRST_STEPS, type FirstStep } from '@/both/contract/dashboard'
import { membersOf } from '../../rights/rights'
import { db } from '../../store/store'
import { inLibrary } from '../library'
import { NO_EXAMPLE } from '../sharing'

const IS_DONE: Record<FirstStep, (team: string) => boolean> = {
  client: team =>
    exists(db.Clients.findOne({ 'subscriptionData.professionalId': team, ...NO_EXAMPLE })) ||
    exists(db.Guests.findOne({ professionalId: team, type: 'client' })),
  workout: team => exists(db.Workouts.findOne(inLibrary(team))),
  nutrition: team => exists(db.NutritionPlans.findOne(inLibrary(team))),
  session: team => {
    const ofTeam = { owner: { $in: membersOf(team) } }
    return exists(db.LiveSessions.findOne(ofTeam)) || exists(db.Appointments.findOne(ofTeam))
  },
  plan: team => exists(db.SubscriptionPlans.findOne({ owner: team })),
  team: team =>
    membersOf(team).length > 1 || exists(db.Guests.findOne({ professionalId: team, type: 'collaborator' })),
}

const exists = (found: unknown) => found !== undefined

export const firstStepsDone = (team: string) => FIRST_STEPS.filter(step => IS_DONE[step](team))
