import type { Lead } from '@/both/contract/leads'
import { formatDateSlashed } from '@/core/helpers/dateTime'
import type { Day } from '@/core/helpers/days'
import { t, type KeyAfter } from '@/i18n'

/** The stages at which people leave the sign-up: the word of their text, and the words of the exported file. */
const STAGES: Record<string, [key: KeyAfter<'leads.stages'>, exported: string]> = {
  email: ['EMAIL', 'Completar email'],
  gender: ['GENDER', 'Completar género'],
  goal: ['GOAL', 'Completar objetivo '],
  birthday: ['BIRTHDAY', 'Completar fecha de nacimiento'],
  weight: ['WEIGHT', 'Completar peso'],
  height: ['HEIGHT', 'Completar altura'],
  'PAR-Q': ['PARQ', 'Completar PAR-Q '],
  underpayment: ['UNDERPAYMENT', 'Completar datos de tarjeta'],
}
const stageOf = ({ type = '' }: Lead) => (Object.hasOwn(STAGES, type) ? STAGES[type] : undefined)

export const leadType = (lead: Lead) => {
  const stage = stageOf(lead)
  if (!stage) return t('leads.LIMITVACANCIES')
  const left = t('leads.LEFTAT', { stage: t(`leads.stages.${stage[0]}`) })
  return lead.paymentError ? `${left}. «${lead.paymentError}»` : left
}

const exportedType = (lead: Lead) => {
  const stage = stageOf(lead)
  return stage ? `Abandono/dejo el registro en: ${stage[1]}` : 'Limite de plazas'
}

/** The exported file speaks Spanish, whatever the page does. */
export const csvRow = (lead: Lead) => ({
  Nombre: lead.name,
  Apellidos: lead.surname,
  Email: lead.email,
  Producto: lead.product?.name ?? '',
  Fecha: formatDateSlashed(lead.createdAt) || '--',
  Tipo: exportedType(lead),
})

const midnight = (day: Day) => new Date(`${day}T00:00`)

/** Both bounds are the beginning of their day. */
export const isWithin = (start?: Day, end?: Day) => {
  const [from, until] = [start && midnight(start), end && midnight(end)]
  return ({ createdAt }: Lead) =>
    (!from || (!!createdAt && createdAt >= from)) && (!until || (!!createdAt && createdAt <= until))
}
