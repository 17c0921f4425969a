import { applyChange, applyChanges } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { ownProfile } from '../../rights/rights'
import { isEmail } from '@/both/accountRules'
import { normalEmail } from '../accounts'
import { changeOwnProfile, changePersonalData } from './changeProfile'

export const methods = defineMethods({
  updateLogoOrImage(caller, professionalId, photo, logo, start) {
    ownProfile(caller, professionalId)
    changePersonalData(caller, data => {
      const { profileId, logoId } = data.images ?? {}
      const changed = applyChanges({ photo: profileId, logo: logoId }, start, { photo, logo })
      data.images = {
        ...data.images,
        ...(changed.photo && { profileId: changed.photo }),
        ...(changed.logo && { logoId: changed.logo }),
      }
    })
  },
  updateAlternativeEmailPT(caller, wanted, start) {
    const email = normalEmail(wanted)
    if (!isEmail(email)) refuse('badEmail')
    changePersonalData(caller, data => {
      data.alternativeEmail = applyChange(data.alternativeEmail ?? '', start, email)
    })
  },
  updateTheme(caller, { professionalId, ...theme }, start) {
    ownProfile(caller, professionalId)
    // The brand belongs to the business, so there is nothing to store for a collaborator.
    if (caller.role !== 'professional') return
    changePersonalData(caller, data => {
      const stored = { ...data, headerDegraded: !!data.headerDegraded }
      Object.assign(data, applyChanges(stored, start, theme))
    })
  },
  languageConfig: (caller, wanted, start) =>
    changeOwnProfile(caller, own => {
      const language = applyChange(own.preferences?.settings?.language ?? start, start, wanted)
      own.preferences = { ...own.preferences, settings: { ...own.preferences?.settings, language } }
    }),
})
