import type { Client } from '@/both/contract/clients'
import { fixCapitals } from '@/both/people'
import { webAddress } from '@/both/webAddress'
import { applyChange } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { ownerOnly, ownProfile } from '../../rights/rights'
import { callOutside } from '../../http/outside'
import { db } from '../../store/store'
import { NO_EXAMPLE, NOT_ARCHIVED } from '../sharing'
import { changePersonalData } from './changeProfile'

export const methods = defineMethods({
  insertPixelAds(caller, typed, start) {
    const adsPixel = pixelOf(typed.trim().replace(/^AW-/i, ''))
    changePersonalData(caller, data => (data.adsPixel = applyChange(data.adsPixel ?? '', start, adsPixel)))
  },
  deletePixelAds: caller => changePersonalData(caller, data => delete data.adsPixel),
  insertPixelFb(caller, typed, start) {
    const fbPixel = pixelOf(typed.trim())
    changePersonalData(caller, data => (data.fbPixel = applyChange(data.fbPixel ?? '', start, fbPixel)))
  },
  deletePixelFb: caller => changePersonalData(caller, data => delete data.fbPixel),

  async insertActiveCampaign(caller, typed, key) {
    ownerOnly(caller)
    const URL = webAddress(typed)?.replace(/\/+$/, '')
    if (!URL?.startsWith('https://')) return refuse('badAddress')
    if (!key.trim()) refuse('noKey')
    const account: Account = { URL, key: key.trim() }
    // The account is only stored if the service accepts it.
    await callService(account, 'users/me')
    return () => changePersonalData(caller, data => (data.activeCampaign = account))
  },
  deleteActiveCampaign: caller => changePersonalData(caller, data => delete data.activeCampaign),
  async intergationActiveCampaign(caller, professionalId) {
    ownProfile(caller, professionalId)
    const account = ownerOnly(caller).personalData?.activeCampaign as Account | undefined
    if (!account?.URL) return refuse('notFound')
    const contacts = contactsOf(professionalId)
    for (let from = 0; from < contacts.length; from += CONTACTS_PER_CALL)
      await callService(account, 'import/bulk_import', {
        contacts: contacts.slice(from, from + CONTACTS_PER_CALL),
      })
    return () => {}
  },
})

interface Account {
  URL: string
  key: string
}

/**
 * Returns the id of an advertising pixel. Throws if it contains anything but letters, digits, "_" and "-", because the
 * id becomes part of the address of a script.
 */
const pixelOf = (typed: string) => (/^[\w-]+$/.test(typed) ? typed : refuse('badPixel'))

/** The highest number of contacts that the service accepts in one call. */
const CONTACTS_PER_CALL = 250

const contactsOf = (professionalId: string) =>
  db.Clients.find({
    'subscriptionData.professionalId': professionalId,
    ...NOT_ARCHIVED,
    ...NO_EXAMPLE,
  }).flatMap(contactOf)

const contactOf = ({ personalData: { email, name, surname, phone }, tags = [] }: Client) =>
  email ? [{ email, first_name: fixCapitals(name), last_name: fixCapitals(surname), phone, tags }] : []

async function callService({ URL, key }: Account, what: string, content?: object) {
  const status = await callOutside(`${URL}/api/3/${what}`, { 'Api-Token': key }, content).catch(
    (error: Error) => {
      console.error('ActiveCampaign could not be reached:', error.message)
      return refuse('unreachable')
    },
  )
  if (status === 401 || status === 403) refuse('badKey')
  if (status >= 300) refuse('unreachable')
}
