import { datesIn } from '@/both/dateForms'
import { businessName } from '@/both/people'
import { letter, writeTo, writeToOwner } from '../../mails/letter'
import { recordOf, spokenOf } from '../../mails/reader'
import { db } from '../../store/store'
import { inEach } from '../../texts'
import { zoneOfPlan } from '../payments'

type Deed = 'ends' | 'goesOn' | 'changed'

/** The plan, and the end of what is paid, once that is known. */
function partiesOf(clientId: string) {
  const client = db.Clients.findOne(clientId)!
  const {
    professionalId,
    plan_name,
    current_period_end,
    ended_at = current_period_end,
  } = client.subscriptionData
  const owner = db.Professionals.findOne(professionalId)!
  const end = ended_at
    ? inEach(language => datesIn(language, zoneOfPlan(client)).shortDay(ended_at))
    : undefined
  return { client, owner, values: { plan: plan_name ?? '', end } }
}

function tellOwner(clientId: string, news: Deed) {
  const { client, owner, values } = partiesOf(clientId)
  const who = spokenOf(client)
  writeToOwner(owner, letter(`planForOwner.${news}`, { ...values, who }, recordOf(client)))
}

function tellClient(clientId: string, news: Deed | 'begins' | 'closed') {
  const { client, owner, values } = partiesOf(clientId)
  const who = businessName(owner)
  writeTo(client, letter(`planForClient.${news}`, { ...values, who }, '/mi-suscripcion'))
}

/** What one side has settled about a plan is told to the other, which delivers it, or pays. */
export const tellPlanNews = (clientId: string, news: Deed, isOwnDeed: boolean) =>
  isOwnDeed ? tellOwner(clientId, news) : tellClient(clientId, news)

/** From now on, what is paid runs out, and is renewed. */
export const tellServiceStart = (clientId: string) => tellClient(clientId, 'begins')

/** All that a plan gives closes at once, whatever is left of it. */
export const tellClosing = (clientId: string) => tellClient(clientId, 'closed')
