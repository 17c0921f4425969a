import type { Client } from '@/both/contract/clients'
import type { SessionVoucher } from '@/both/contract/vouchers'
import { datesIn } from '@/both/dateForms'
import { leftOf } from '@/both/sessionVouchers'
import { checkGetsMail, letter, writeTo } from '../../mails/letter'
import { inEachLanguage } from '../../texts'

/** Mails a client that a session of a voucher was used, and how many are left. */
export function mailUsedSession(client: Client, voucher: SessionVoucher, sessionDate: Date) {
  checkGetsMail(client)
  const left = leftOf(voucher)
  const day = inEachLanguage(language => datesIn(language, 'UTC').shortDay(sessionDate))
  writeTo(client, letter('notices.sessionUsed', { voucher: voucher.name, day, left }, '/mas'))
}
