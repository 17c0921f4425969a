import type { Client } from '@/both/contract/clients'
import type { Language } from '@/both/contract/core'
import type { SessionVoucher } from '@/both/contract/vouchers'
import { datesIn } from '@/both/dateForms'
import { usedOf } from '@/both/sessionVouchers'
import { writeTo } from '../../mails/letter'

/** Tells a client that a session of a pack was used, and how many are left. */
export function tellUse(client: Client, voucher: SessionVoucher, sessionDate: Date) {
  const left = Number(voucher.sessions) - usedOf(voucher)
  const dayIn = (language: Language) => datesIn(language, 'UTC').shortDay(sessionDate)
  writeTo(client, {
    es: {
      subject: 'Has usado una sesión de tu bono',
      title: 'Has usado una sesión de tu bono',
      paragraphs: [
        `${voucher.name || 'Bono de sesiones'}: sesión del ${dayIn('es')}.`,
        left === 1 ? 'Te queda 1 sesión.' : `Te quedan ${left} sesiones.`,
      ],
      button: { label: 'Ver mis bonos', path: '/mas' },
    },
    en: {
      subject: 'You have used a session of your voucher',
      title: 'You have used a session of your voucher',
      paragraphs: [
        `${voucher.name || 'Session voucher'}: session of ${dayIn('en')}.`,
        left === 1 ? 'You have 1 session left.' : `You have ${left} sessions left.`,
      ],
      button: { label: 'See my vouchers', path: '/mas' },
    },
  })
}
