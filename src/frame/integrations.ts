/**
 * The outside services that the page uses: a support chat, and a marketing CRM, which gets the professionals but not
 * their clients. Advertising pixels are in `pixels.ts`.
 */
import type { Professional } from '@/both/contract/core'
import { nameOf } from '@/both/people'
import { Professionals } from '@/collections'
import { accounts } from '@/core/connection'
import { toast } from '@/kit/messages'
import { settings } from '@/core/settings'
import { client, isRole, professional, user } from '@/core/whoAmI'
import { t } from '@/i18n'

/** Each service has a queue of commands, which its script runs once it has loaded. */
declare global {
  interface Window {
    _hsq?: unknown[][]
    Intercom?: (command: string, ...args: unknown[]) => void
  }
}

const addScript = (src: string, id?: string) => {
  if (id && document.getElementById(id)) return
  const script = Object.assign(document.createElement('script'), { src, async: true })
  if (id) script.id = id
  document.head.append(script)
  return script
}

const loadSupportChat = () => {
  const q: unknown[][] = []
  window.Intercom = Object.assign((...command: unknown[]) => void q.push(command), { q })
  const script = addScript(
    `https://widget.intercom.io/widget/${encodeURIComponent(settings.supportAccount)}`,
  )!
  script.onerror = () => {
    script.remove()
    window.Intercom = undefined
    toast(t('frame.NOHELP'))
  }
}

/** Opens the support chat, and identifies the user there. The script of the chat is only loaded now. */
export const openSupportChat = () => {
  if (!window.Intercom && !settings.supportAccount) return toast(t('frame.NOHELP'))
  if (!window.Intercom) loadSupportChat()
  const { name, surname, email } = (professional.value ?? client.value)?.personalData ?? {}
  window.Intercom!('boot', {
    app_id: settings.supportAccount,
    hide_default_launcher: true,
    user_id: user.value?._id,
    name: nameOf({ name, surname }),
    email,
  })
  window.Intercom!('show')
}
accounts.onSignOut(() => window.Intercom?.('shutdown'))

export const loadHubspot = () => {
  if (settings.hubspot)
    addScript(`https://js.hs-scripts.com/${encodeURIComponent(settings.hubspot)}.js`, 'hs-script-loader')
}

const sendToCrm = (...commands: unknown[][]) => {
  loadHubspot()
  window._hsq ??= []
  window._hsq.push(...commands)
}

const withoutEmptyFields = (record: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined && value !== null))

const contactOf = (prof: Professional, userId: string) => {
  const { personalData = {}, subscriptionData = {}, createdAt } = prof
  const sources = subscriptionData.utmSources?.utm_source ? subscriptionData.utmSources : {}
  return withoutEmptyFields({
    firstname: personalData.name,
    lastname: personalData.surname,
    email: personalData.email,
    user_id: userId,
    phone: personalData.phone,
    company: personalData.business,
    company_size: personalData.businessNumber,
    clients_number: subscriptionData.numberOfClients,
    promoCode: subscriptionData.promoCode,
    tralo_utm_source: sources.utm_source,
    tralo_utm_medium: sources.utm_medium,
    tralo_utm_campaign: sources.utm_campaign,
    tralo_utm_content: sources.utm_content,
    created_at: createdAt?.getTime(),
  })
}

/** Identifies the signed-in professional in the marketing CRM. */
export const updateHBData = () => {
  if (!user.value || !isRole('professional') || !professional.value) return
  sendToCrm(['identify', contactOf(professional.value, user.value._id)], ['trackPageView'])
}

/** Tells the marketing CRM which professional has just registered. */
export const updateHBDataMin = (email: string, company: string) =>
  sendToCrm(['identify', { email, company }], ['setPath', '/completar-perfil-profesional'], ['trackPageView'])

/**
 * Removes invalid characters from the id of an advertising pixel. Professionals enter these ids themselves, and public
 * pages use them in the address of a script.
 */
const pixelId = (id: string | undefined) => id?.replace(/[^\w-]/g, '') || undefined
export const fbPixel = () => pixelId(Professionals.findOne()?.personalData?.fbPixel)
export const adsPixel = () => pixelId(Professionals.findOne()?.personalData?.adsPixel)
export { addScript }
