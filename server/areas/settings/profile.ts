import { defineMethods } from '../../connection/methods'
import { refuse } from '../../connection/refuse'
import { ownProfile } from '../../connection/rights'
import { isEmail } from '@/both/accountRules'
import { normalEmail } from '../accounts'
import { changeOwn, changePersonalData } from './changeOwn'

export const methods = defineMethods({
  updateLogoOrImage(caller, professionalId, profileId, logoId) {
    ownProfile(caller, professionalId)
    changePersonalData(caller, data => {
      data.images = { ...data.images, ...(profileId && { profileId }), ...(logoId && { logoId }) }
    })
  },
  updateAlternativeEmailPT(caller, wanted) {
    const email = normalEmail(wanted)
    if (!isEmail(email)) refuse('badEmail', 'Escribe un correo electrónico válido.')
    changePersonalData(caller, data => (data.alternativeEmail = email))
  },
  updateTheme(caller, { professionalId, ...theme }) {
    ownProfile(caller, professionalId)
    // The brand is the business's: of a collaborator there is nothing to store.
    if (caller.role !== 'professional') return
    const given = Object.entries(theme).filter(([, value]) => value !== undefined)
    changePersonalData(caller, data => Object.assign(data, Object.fromEntries(given)))
  },
  languageConfig: (caller, language) =>
    changeOwn(caller, own => {
      own.preferences = { ...own.preferences, settings: { ...own.preferences?.settings, language } }
    }),
})
