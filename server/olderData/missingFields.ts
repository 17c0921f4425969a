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

/**
 * Adds missing entries to `participantsLog`. Without them, trainers could not mark who had attended. Also adds `doneBy`
 * to activities, because filters hid activities without this field.
 */
export function addParticipants() {
  for (const { _id, participants = [], participantsLog = [] } of db.LiveSessions.find())
    if (participants.length && !participantsLog.length)
      db.LiveSessions.change(_id, draft => (draft.participantsLog = participants.map(booked)))
  for (const { _id, type } of db.ActivityHistory.find({ doneBy: null }))
    db.ActivityHistory.change(_id, draft => {
      draft.doneBy = type === 'queue_up' || type === 'queue_down' ? 'client' : 'professional'
    })
}

/** Adds the missing team or owner to documents. Documents without this field appeared in no list. */
export function addMissingOwners() {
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
 * Completes missing or invalid fields that caused errors: files without a type were not shown, plans without
 * automations could not be bought, and clients whose date of birth was a text could not be opened.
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
