import type { MethodArgs } from '@/both/contract'
import type { Professional } from '@/both/contract/core'
import { EXERCISE_TAGS } from '@/both/defaultWords'
import { removeUndefined } from '@/both/fields'
import { languageOf } from '@/both/people'
import type { Caller } from '../../rights/caller'
import { applyChanges } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { ownProfile } from '../../rights/rights'
import { settings } from '../../settings'
import { db } from '../../store/store'
import { freeSubdomain } from './signUp'

export const methods = defineMethods({
  updateProfStage1(caller, record) {
    saveStage(caller, record.professionalId, 1, profileOf(record, 'businessType'))
  },
  updateProfStage2(caller, professionalId, profileId) {
    saveStage(caller, professionalId, 2, {}, { profileId })
  },
  updateProfStage3(caller, { _professionalInfo: { professionalId, logoPhoto, ...theme }, register }) {
    saveStage(caller, professionalId, register ? 3 : 0, theme, { logoId: logoPhoto })
  },
  updateProfessionalProfile(caller, { ipinfo, ...record }, profileId, logoId, register, start) {
    const images = { profileId: profileId || undefined, logoId: logoId || undefined }
    const fields = profileOf(record, register ? 'businessType' : 'mode')
    const { personalData = {} } = ownProfile(caller, record.professionalId)
    const changes = register ? fields : applyChanges(personalData, start as PersonalData | undefined, fields)
    saveStage(caller, record.professionalId, 0, { ...changes, ipinfo }, images)
    if (register) endOnboarding(caller, record.professionalId)
  },

  updateProfStage1Heavy(caller, { professional: { _id, subdomain, ipinfo }, profilePhoto }) {
    const nameFields = businessNameFields(ownProfile(caller, _id), subdomain.trim())
    saveStage(caller, _id, 1, { ...nameFields, ipinfo }, { profileId: profilePhoto })
  },
  updateProfStage2Heavy(caller, { professional: { _id, ...contact } }) {
    saveStage(caller, _id, 2, contact)
  },
  updateProfStage3Heavy(caller, { professional: { _id, mode } }) {
    saveStage(caller, _id, 3, { businessType: mode })
  },
  updateProfStage4Heavy(caller, { professional: { _id, businessNumber } }) {
    saveStage(caller, _id, 4, { businessNumber })
    endOnboarding(caller, _id)
  },
})

/** Whether the trainer has not finished the onboarding. In old data, the stage after the onboarding is null. */
const isOnboarding = ({ registerInfo }: Professional) =>
  (registerInfo?.registerStage ?? undefined) !== undefined

/**
 * Returns the name and the subdomain of the business. The subdomain can't change after the onboarding, because it is
 * part of the links that clients have.
 */
function businessNameFields(owner: Professional, business: string) {
  const { business: known, subdomain: address } = owner.personalData ?? {}
  if (address && business === known) return {}
  const subdomain = freeSubdomain(business, owner._id)
  if (!isOnboarding(owner) && address && address !== subdomain) refuse('addressInUse')
  return { business, subdomain }
}

const settingTagsExercises = (own: Professional) =>
  void (own.exerciseTags ??= EXERCISE_TAGS.map(tag => tag[languageOf(own)]))

type PersonalData = NonNullable<Professional['personalData']>

const profileOf = (
  { professionalId: _, images: __, mode, ...fields }: MethodArgs<'updateProfessionalProfile'>[0],
  modeField: 'businessType' | 'mode',
) => ({ ...fields, [modeField]: mode })

function changeOwnProfile(caller: Caller, professionalId: string, edit: (own: Professional) => void) {
  db.Professionals.change(ownProfile(caller, professionalId)._id, edit)
}

/**
 * Saves the answers of one stage of the onboarding. Missing values stay as they were, and a return to an earlier stage
 * loses no progress.
 */
function saveStage(
  caller: Caller,
  professionalId: string,
  stage: number,
  fields: object,
  images: NonNullable<PersonalData['images']> = {},
) {
  changeOwnProfile(caller, professionalId, own => {
    const personalData = (own.personalData ??= {})
    Object.assign(personalData, removeUndefined(fields))
    // Without a new picture, the old one stays.
    const chosen = Object.fromEntries(Object.entries(images).filter(([, id]) => id))
    personalData.images = { ...personalData.images, ...chosen }
    if (isOnboarding(own))
      own.registerInfo!.registerStage = Math.max(Number(own.registerInfo!.registerStage), stage)
  })
}

/** The currencies of countries that do not use the default currency. */
const CURRENCIES: { [countryCode: string]: string | undefined } = { gb: 'gbp', mx: 'mxn', us: 'usd' }

/** Sets the currency of the trainer's country. Plans keep their currency when this setting changes. */
function setLocalCurrency({ personalData, preferences }: Professional) {
  const local = CURRENCIES[personalData?.countryCode?.toLowerCase() ?? '']
  if (preferences?.payments && settings.currencies.some(({ name }) => name === local))
    preferences.payments.currency = local
}

const endOnboarding = (caller: Caller, professionalId: string) =>
  changeOwnProfile(caller, professionalId, own => {
    if (isOnboarding(own)) setLocalCurrency(own)
    delete own.registerInfo?.registerStage
    settingTagsExercises(own)
  })
