import type { Client } from '@/both/contract/clients'
import type { SessionVoucher } from '@/both/contract/vouchers'
import { leftOf } from '@/both/sessionVouchers'
import { checkGetsMail, letter, writeTo } from '../../mails/letter'
import { dateInText } from '../../texts'

/** Mails a client that a session of a voucher was used, and how many are left. */
export function mailUsedSession(client: Client, voucher: SessionVoucher, sessionDate: Date) {
  checkGetsMail(client)
  const left = leftOf(voucher)
  const values = { voucher: voucher.name, day: dateInText(sessionDate, 'UTC'), left }
  writeTo(client, letter('notices.sessionUsed', values, '/mas'))
}
