import { t } from '@/i18n'
import { confirm } from '../messages/questions'

export const confirmDiscard = async () => {
  const answer = await confirm({
    title: t('kit.form.DISCARDTITLE'),
    text: t('kit.form.DISCARDTEXT'),
    confirmLabel: t('kit.form.DISCARD'),
    backLabel: t('kit.form.STAY'),
  })
  return answer === 'confirmed'
}
