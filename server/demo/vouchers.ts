import type { SessionVoucher, VoucherContent } from '@/both/contract/vouchers'
import { fullName } from '@/both/people'
import { copyType } from '@/both/sessionTypeRules'
import { giveVoucher, takeSession } from '../areas/vouchers'
import { db } from '../store/store'
import { CLIENT, clientId, COLLABORATORS, daysFromNow, PROFESSIONAL } from './core'
import { sessionTypeId } from './sessionTypes'

type UsedSession = [daysAgo: number, by: string, comment?: string]
const [LAURA, DIEGO] = [PROFESSIONAL, COLLABORATORS[0]!]

const dayOf = (date: Date) => date.toISOString().slice(0, 10)
const typeOf = (number: number) => copyType(db.SessionTypes.findOne(sessionTypeId(number))!)

function addVoucher(
  client: string,
  { used = [], ...content }: Partial<VoucherContent> & { used?: UsedSession[] },
  changes: Partial<SessionVoucher> = {},
) {
  const { id } = giveVoucher(client, { name: '', sessions: '10', ...content })
  for (const [daysAgo, by, comment = ''] of used) {
    takeSession(client, id, {
      sessionDate: new Date(dayOf(daysFromNow(-daysAgo))),
      comment,
      professionalId: by,
      profName: fullName(db.Professionals.findOne(by)!),
      ...(content.categorySession && { categorySession: content.categorySession[0] }),
    })
  }
  db.Clients.change(client, ({ subscriptionData }) => {
    const voucher = subscriptionData.sessionVouchers!.find(each => each.id === id)!
    Object.assign(voucher, { createdAt: daysFromNow(-75), ...changes })
  })
}

/** Gives vouchers to two clients. Some of the vouchers are expired, used up or renewed regularly. */
export function writeVouchers() {
  addVoucher(CLIENT, {
    name: 'Verano',
    expirationDate: dayOf(daysFromNow(-20)),
    used: [
      [70, LAURA],
      [63, LAURA],
      [56, DIEGO, 'Sustituye a Laura'],
      [49, LAURA],
    ],
  })
  addVoucher(CLIENT, {
    name: 'Sesiones de prueba',
    sessions: '2',
    used: [
      [74, LAURA, 'Primera toma de contacto'],
      [72, DIEGO],
    ],
  })
  addVoucher(CLIENT, {
    name: 'Pilates en grupo reducido',
    categorySession: [typeOf(6)],
    used: [[12, DIEGO]],
  })
  addVoucher(CLIENT, { name: 'Fisioterapia', sessions: '5', expirationDate: dayOf(daysFromNow(45)) })
  addVoucher(CLIENT, {
    name: 'Entrenos en el parque',
    used: [
      [16, LAURA, 'Técnica de carrera'],
      [9, LAURA],
      [2, DIEGO, 'Series cortas. Molestias en el tobillo al final: la próxima, sin saltos.'],
    ],
  })
  addVoucher(clientId(1), {
    name: 'Cuatro al mes',
    sessions: '4',
    renew: { renewEveryNumber: '1', renewPeriod: 'months', renewOn: '1' },
    used: [[3, LAURA]],
  })
}
