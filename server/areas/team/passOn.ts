import type { Professional } from '@/both/contract/core'
import { fullName } from '@/both/people'
import type { Table } from '@/both/tables'
import { now } from '../../clock'
import { db } from '../../store/store'
import { updateCalendars } from '../agenda'

interface Item {
  _id: string
  owner?: string
  ownerName?: string
}

const LIBRARY = [
  ...[db.Exercises, db.Workouts, db.VideoSessions, db.Programs, db.Forms, db.FilesForClients],
  ...[db.Food, db.Recipes, db.NutritionPlans, db.GroupsPlanNutri, db.ProgramsNutrition, db.ItemsToValidate],
] as unknown as Table<Item>[]

/** Hands what somebody has made for the team to its owner, and takes back the hours that clients could book. */
export function passOn(memberId: string, owner: Professional) {
  const toOwner = { owner: owner._id, ownerName: fullName(owner) }
  for (const table of LIBRARY) {
    for (const { _id } of table.find({ team: owner._id, owner: memberId }))
      table.change(_id, item => Object.assign(item, toOwner))
  }
  for (const { _id, removed, date } of db.LiveSessions.find({ owner: memberId })) {
    db.LiveSessions.change(_id, session => (session.owner = owner._id))
    if (!removed && date > now()) updateCalendars(_id)
  }
  for (const { _id } of db.Appointments.find({ owner: memberId, removed: { $ne: true } }))
    db.Appointments.change(_id, offer => Object.assign(offer, { removed: true, updatedAt: now() }))
  for (const { _id } of db.Clients.find({ 'subscriptionData.collaboratorId': memberId })) {
    db.Clients.change(_id, ({ subscriptionData }) => {
      subscriptionData.collaboratorId = subscriptionData.collaboratorId!.filter(id => id !== memberId)
    })
  }
}
