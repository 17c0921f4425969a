import type { Lead } from '@/both/contract/leads'
import { leadStage } from '@/both/leadStages'
import { t } from '@/i18n'

export const leadType = ({ type, paymentError }: Lead) => {
  const stage = leadStage(type)
  if (!stage) return t('leads.LIMITVACANCIES')
  const left = t('leads.LEFTAT', { stage: t(`leads.stages.${stage[0]}`) })
  return paymentError ? `${left}. ${t('kit.form.NAMED', { name: paymentError })}` : left
}
