import { Refused } from '@/core/connection'
import { t } from '@/i18n'
import { confirm } from '@/kit/messages'

const confirmCreation = async (title: string) => {
  const answer = await confirm({
    title,
    text: t('library.gone.SAVEANEW'),
    confirmLabel: t('library.gone.YESANEW'),
    harmless: true,
  })
  return answer === 'confirmed'
}

/** Saves changes to an item. If the item no longer exists, asks whether to save it as a new item. */
export const updateOrCreate = async <Result>(
  update: () => Promise<Result>,
  create: () => Promise<Result>,
  gone = t('library.gone.TITLE'),
) => {
  try {
    return await update()
  } catch (error) {
    const isGone = error instanceof Refused && error.code === 'notFound'
    if (!isGone || !(await confirmCreation(gone))) throw error
    return create()
  }
}
