import { t } from '@/i18n'
import { confirm } from '../messages/questions'

/** Asked before anything is lost that somebody has typed. */
export const isGivenUp = async () => {
  const answer = await confirm({
    title: t('kit.form.DISCARDTITLE'),
    text: t('kit.form.DISCARDTEXT'),
    confirmLabel: t('kit.form.DISCARD'),
    backLabel: t('kit.form.STAY'),
  })
  return answer === 'confirmed'
}
