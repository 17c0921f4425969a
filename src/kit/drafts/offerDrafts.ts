import { t } from '@/i18n'
import { confirm } from '../messages'
import type { Draft, Drafts } from './drafts'

interface Offer<D extends Draft> {
  isWanted: (place: D['place']) => boolean
  textsOf: (draft: D) => { title: string; text: string }
  resume: (draft: D) => unknown
}

/**
 * Asks about each unfinished draft, the newest first, until the user continues a draft or closes the question.
 * Discarded drafts are deleted, and the others are offered again the next time.
 */
export const offerDrafts = async <D extends Draft>(
  drafts: Drafts<D>,
  { isWanted, textsOf, resume }: Offer<D>,
) => {
  for (const { draft, discard } of await drafts.left(isWanted)) {
    const answer = await confirm({
      icon: 'info',
      harmless: true,
      ...textsOf(draft),
      otherLabel: t('kit.form.DISCARD'),
      confirmLabel: t('profileprof.complete.CONTINUE'),
    })
    if (answer === 'confirmed') await resume(draft)
    if (answer !== 'other') return
    discard()
  }
}
