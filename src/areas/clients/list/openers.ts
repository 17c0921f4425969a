import { openDialog } from '@/kit/dialogs'
import { sessionKey } from '@/core/session'

/** From where tags are given: the dialog acts on nothing else. */
export const originForTags = sessionKey<'active' | 'assignation'>('originForTags')

export const openAddTagsMulti = () => {
  originForTags.set('active')
  openDialog('addTagsMultiModal')
}
