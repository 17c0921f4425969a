import { isEmail } from '@/both/accountRules'
import { now } from '../../time/clock'
import { defineMethods } from '../../connection/methods'
import { db } from '../../store/store'
import { normalEmail } from '../accounts'

export const methods = defineMethods({
  saveLead(_caller, { _email, _name, _surname, _profId, _product, _typeLead }) {
    const email = normalEmail(_email)
    if (!isEmail(email) || !db.Professionals.findOne(_profId) || isClient(_profId, email)) return
    const lead = {
      name: _name.trim(),
      surname: _surname.trim(),
      product: productOf(_profId, _product?._id),
      type: _typeLead,
    }
    const known = db.Leads.findOne({ professionalId: _profId, email })
    if (known) return void db.Leads.change(known._id, draft => Object.assign(draft, lead))
    db.Leads.insert({ ...lead, professionalId: _profId, email, createdAt: now() })
  },
})

const isClient = (professionalId: string, email: string) =>
  !!db.Clients.findOne({ 'subscriptionData.professionalId': professionalId, 'personalData.email': email })

function productOf(owner: string, _id?: string) {
  if (!_id) return undefined
  const product =
    db.SubscriptionPlans.findOne({ _id, owner }) ?? db.Addons.findOne({ _id, professionalId: owner })
  return product && { _id, name: product.name }
}
