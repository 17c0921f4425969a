import { shallowRef } from 'vue'
import type { CommunityPost } from '@/both/contract/community'
import type { MethodResult } from '@/both/contract'
import { call } from '@/core/connection'
import { sessionKey } from '@/core/session'
import { openBeside } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    createCommunityGroupModal: true
    infoCommunityGroupModal: true
    reactionsModal: true
  }
}

/** The group that is open at a desk. */
export const groupId = sessionKey<string>('groupId')

export const openNewGroup = () =>
  void openBeside('createCommunityGroupModal', () => import('./createCommunityGroupModal.vue'))

export const shownGroupId = shallowRef<string>()
export const openGroupInformation = (id: string) => {
  shownGroupId.value = id
  void openBeside('infoCommunityGroupModal', () => import('./infoCommunityGroupModal.vue'))
}

/** Who has reacted to a post, and how. */
export const calEventReactions = sessionKey<MethodResult<'getReactionsUsers'>>('calEventReactions')
export const openReactions = async ({ _id }: CommunityPost) => {
  calEventReactions.set(await call('getReactionsUsers', _id))
  void openBeside('reactionsModal', () => import('./reactionsModal.vue'))
}
