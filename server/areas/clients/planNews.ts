import type { Language } from '@/both/contract/core'
import { datesIn } from '@/both/dateForms'
import { businessName, languageOf } from '@/both/people'
import { sendLetter, writeTo } from '../../mails/letter'
import { spokenOf } from '../../mails/reader'
import { db } from '../../store/store'
import { zoneOf } from '../../time/timeZones'

type Deed = 'ends' | 'goesOn' | 'changed'
/** `who` has settled it; `end` is the end of what is paid, once that is known. */
type Words = (who: string, plan: string, end?: string) => readonly [subject: string, text: string]

const FOR_OWNER: Record<Language, Record<Deed, Words>> = {
  es: {
    ends: (who, plan, end) => [
      `${who} ha cancelado «${plan}»`,
      end
        ? `Su suscripción no se renovará: termina el ${end}.`
        : 'Su suscripción no se renovará. Lo que ha pagado cuenta desde que inicies el servicio.',
    ],
    goesOn: (who, plan) => [
      `${who} sigue con «${plan}»`,
      'Había cancelado la suscripción y ha cambiado de idea: se renovará como antes.',
    ],
    changed: (who, plan) => [
      `${who} se ha cambiado a «${plan}»`,
      'El precio nuevo se cobra desde el próximo pago.',
    ],
  },
  en: {
    ends: (who, plan, end) => [
      `${who} has cancelled “${plan}”`,
      end
        ? `The subscription will not be renewed: it ends on ${end}.`
        : 'The subscription will not be renewed. What is paid counts from when you start the service.',
    ],
    goesOn: (who, plan) => [
      `${who} goes on with “${plan}”`,
      'The subscription was cancelled, and will be renewed as before after all.',
    ],
    changed: (who, plan) => [
      `${who} has changed to “${plan}”`,
      'The new price is charged from the next payment on.',
    ],
  },
}

const FOR_CLIENT: Record<Language, Record<Deed | 'begins', Words>> = {
  es: {
    begins: (who, plan, end) => [
      `«${plan}» ha empezado`,
      `${who} ha iniciado el servicio.${end ? ` Lo que has pagado dura hasta el ${end}.` : ''}`,
    ],
    ends: (who, plan, end) => [
      `«${plan}» no se renovará`,
      `${who} ha cancelado tu suscripción. ${end ? `Termina el ${end}.` : 'Lo que has pagado cuenta desde que empiece el servicio.'}`,
    ],
    goesOn: (who, plan) => [
      `«${plan}» se renovará`,
      `${who} ha recuperado tu suscripción, que estaba cancelada: se renovará como antes.`,
    ],
    changed: (who, plan) => [
      `Tu plan es ahora «${plan}»`,
      `${who} ha cambiado tu suscripción. El precio nuevo se cobra desde el próximo pago.`,
    ],
  },
  en: {
    begins: (who, plan, end) => [
      `“${plan}” has begun`,
      `${who} has started the service.${end ? ` What you have paid lasts until ${end}.` : ''}`,
    ],
    ends: (who, plan, end) => [
      `“${plan}” will not be renewed`,
      `${who} has cancelled your subscription. ${end ? `It ends on ${end}.` : 'What you have paid counts from when the service starts.'}`,
    ],
    goesOn: (who, plan) => [
      `“${plan}” will be renewed`,
      `${who} has taken back the end of your subscription: it will be renewed as before.`,
    ],
    changed: (who, plan) => [
      `Your plan is now “${plan}”`,
      `${who} has changed your subscription. The new price is charged from the next payment on.`,
    ],
  },
}

function wordsOf(clientId: string, texts: Record<Language, Words>, forOwner = false) {
  const client = db.Clients.findOne(clientId)!
  const {
    professionalId,
    plan_name: plan = '',
    current_period_end,
    ended_at: end = current_period_end,
  } = client.subscriptionData
  const owner = db.Professionals.findOne(professionalId)!
  const letterIn = (language: Language, label: string, path: string) => {
    const lastDay = end ? datesIn(language, zoneOf(owner.userId)).shortDay(end) : undefined
    const who = forOwner ? spokenOf(client)[language] : businessName(owner)
    const [subject, text] = texts[language](who, plan ?? '', lastDay)
    return { subject, title: subject, paragraphs: [text], button: { label, path } }
  }
  return { client, owner, letterIn }
}

function tellOwner(clientId: string, news: Deed) {
  const texts = { es: FOR_OWNER.es[news], en: FOR_OWNER.en[news] }
  const { owner, letterIn } = wordsOf(clientId, texts, true)
  const path = `/clientes/${clientId}/informacion`
  if (owner.personalData?.email)
    sendLetter(owner.personalData.email, languageOf(owner), {
      es: letterIn('es', 'Ver su ficha', path),
      en: letterIn('en', 'See the record', path),
    })
}

function tellClient(clientId: string, news: Deed | 'begins') {
  const { client, letterIn } = wordsOf(clientId, { es: FOR_CLIENT.es[news], en: FOR_CLIENT.en[news] })
  const path = '/mi-suscripcion'
  writeTo(client, { es: letterIn('es', 'Ver mi plan', path), en: letterIn('en', 'See my plan', path) })
}

/** What one side has settled about a plan is told to the other, which delivers it, or pays. */
export const tellPlanNews = (clientId: string, news: Deed, isOwnDeed: boolean) =>
  isOwnDeed ? tellOwner(clientId, news) : tellClient(clientId, news)

/** From now on, what is paid runs out, and is renewed. */
export const tellServiceStart = (clientId: string) => tellClient(clientId, 'begins')
