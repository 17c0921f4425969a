import { FILE_COLLECTIONS } from '@/both/collectionNames'
import { day } from '@/both/contract/define'
import { typeOf } from '../http/content'
import { db } from '../store/store'

const teamOf = (professionalId?: string) => {
  const owner = db.Professionals.findOne(professionalId ?? '')
  return owner && (owner.subscriptionData?.teamProfessional ?? owner._id)
}
const sellerOf = (product = '') =>
  db.SubscriptionPlans.findOne(product)?.owner ?? db.Addons.findOne(product)?.professionalId

const booked = (clientId: string) => ({ clientId, canceled: false })

/** Nobody could mark who had come, where the places of a session stood in no log; and filters hid what was done by nobody. */
export function nameVisitors() {
  for (const { _id, participants = [], participantsLog = [] } of db.LiveSessions.find())
    if (participants.length && !participantsLog.length)
      db.LiveSessions.change(_id, draft => (draft.participantsLog = participants.map(booked)))
  for (const { _id, type } of db.ActivityHistory.find({ doneBy: null }))
    db.ActivityHistory.change(_id, draft => {
      draft.doneBy = type === 'queue_up' || type === 'queue_down' ? 'client' : 'professional'
    })
}

/** What named nobody to whom it belongs stood in no list. */
export function nameOwners() {
  for (const { _id, clientId } of db.Receipts.find({ professionalId: null })) {
    const owner = db.Clients.findOne(clientId)?.subscriptionData.professionalId
    if (owner) db.Receipts.change(_id, draft => (draft.professionalId = owner))
  }
  for (const { _id, product } of db.Leads.find({ professionalId: null })) {
    const owner = sellerOf((product as { _id?: string })?._id)
    if (owner) db.Leads.change(_id, draft => (draft.professionalId = owner))
  }
  for (const { _id, owner } of db.Forms.find({ team: null })) {
    const team = teamOf(owner)
    if (team) db.Forms.change(_id, draft => (draft.team = team))
  }
}

/**
 * Pictures without a type did not show, nobody could buy a plan that told of nothing to come with it, and nobody opened the
 * profile of a client whose date of birth was a text.
 */
export function completeFields() {
  for (const { _id, personalData } of db.Clients.find({ 'personalData.birthdate': /^\d{4}-\d\d-\d\d/ })) {
    const typed = String(personalData.birthdate).slice(0, 10)
    if (day.safeParse(typed).success)
      db.Clients.change(_id, draft => (draft.personalData.birthdate = new Date(typed)))
  }
  for (const { _id } of db.SubscriptionPlans.find({ automations: null }))
    db.SubscriptionPlans.change(_id, draft => (draft.automations = []))
  for (const name of FILE_COLLECTIONS)
    for (const { _id, extension } of db[name].find({ type: null }))
      db[name].change(_id, draft => (draft.type = typeOf(`file.${extension}`)))
}
