import type { Professional } from '@/both/contract/core'
import type { Caller } from '../../rights/caller'
import { ownerOnly, professionalSide } from '../../rights/rights'
import { db } from '../../store/store'

type Preferences = NonNullable<Professional['preferences']>
type PersonalData = NonNullable<Professional['personalData']>

export const changeOwnProfile = (caller: Caller, edit: (own: Professional) => unknown) =>
  void db.Professionals.change(professionalSide(caller)._id, own => void edit(own))

/**
 * Changes one group of the team owner's preferences, such as `chat`. Preferences that are not in `fields` stay as they
 * are.
 */
export const changePreferenceGroup = <Name extends keyof Preferences>(
  caller: Caller,
  name: Name,
  fields: Partial<NonNullable<Preferences[Name]>>,
) =>
  void db.Professionals.change(ownerOnly(caller)._id, own => {
    own.preferences = { ...own.preferences, [name]: { ...(own.preferences?.[name] as object), ...fields } }
  })

export const changePersonalData = (caller: Caller, edit: (data: PersonalData) => unknown) =>
  changeOwnProfile(caller, own => edit((own.personalData ??= {})))
