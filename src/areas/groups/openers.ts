import { shallowRef } from 'vue'
import type { CommunityGroup, CommunityPost, GroupProgram } from '@/both/contract/community'
import type { MethodResult } from '@/both/contract'
import { firstDayOf, openPrograms } from '@/both/groupRules'
import { openProgramView } from '@/areas/programs'
import { call } from '@/core/connection'
import { dayOf, type Day } from '@/core/helpers/days'
import { sessionKey } from '@/core/session'
import { openStandaloneDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    createCommunityGroupModal: true
    infoCommunityGroupModal: true
    reactionsModal: true
    typeOfMessageModal: true
    newItemCommunityModal: true
    infoProgramAssignedToGroup: true
    viewResultsGroupWorkout: true
  }
}

/** Returns the first day of a program in a group. */
export const programStart = (entry: Pick<GroupProgram, 'startDate'>) => firstDayOf(entry, dayOf) as Day

/** The id of the group that is open beside the list on wide screens. */
export const groupId = sessionKey<string>('groupId')

export const openNewGroup = () =>
  void openStandaloneDialog('createCommunityGroupModal', () => import('./createCommunityGroupModal.vue'))

export const shownGroupId = shallowRef<string>()
export const openGroupInformation = (id: string) => {
  shownGroupId.value = id
  void openStandaloneDialog('infoCommunityGroupModal', () => import('./infoCommunityGroupModal.vue'))
}

/** The people who reacted to a post, by reaction. */
export const calEventReactions = sessionKey<MethodResult<'getReactionsUsers'>>('calEventReactions')
export const openReactions = async ({ _id }: CommunityPost) => {
  calEventReactions.set(await call('getReactionsUsers', _id))
  void openStandaloneDialog('reactionsModal', () => import('./reactionsModal.vue'))
}

export type NewItemType = 'workout' | 'program' | 'videoSession'
interface NewItem {
  groupId: string
  type: NewItemType
  /** Called after the item was shared, to scroll to it. */
  onShared: () => unknown
}
export const newItem = shallowRef<NewItem>()
/** Opens the dialog that shares an item from the library with a group. */
export const openNewItem = (item: NewItem) => {
  newItem.value = item
  void openStandaloneDialog('newItemCommunityModal', () => import('./newItemCommunityModal.vue'))
}

export const itemToShare = shallowRef<Omit<NewItem, 'type'>>()
/** On phones: opens the dialog in which the user chooses the kind of item to share. */
export const openItemTypes = (item: Omit<NewItem, 'type'>) => {
  itemToShare.value = item
  void openStandaloneDialog('typeOfMessageModal', () => import('./typeOfMessageModal.vue'))
}

export const programsGroupId = shallowRef<string>()
/** For the team: opens the dialog that lists the programs of a group, with a button to end each program. */
export const openGroupPrograms = (id: string) => {
  programsGroupId.value = id
  void openStandaloneDialog('infoProgramAssignedToGroup', () => import('./infoProgramAssignedToGroup.vue'))
}

/** Shows the tasks of the group's programs, day by day. */
export const seePrograms = (group: CommunityGroup) =>
  openProgramView(
    ...openPrograms(group).map(entry => ({ programId: entry.programId, start: programStart(entry) })),
  )

export interface ShownResults extends MethodResult<'getResultsCommunityGroupEvent'> {
  post: CommunityPost
}
export const shownResults = shallowRef<ShownResults>()
/** Shows the results of the members for a workout or a cardio task. */
export const openResults = async (post: CommunityPost) => {
  const type = post.type === 'cardio' ? 'cardio' : 'workout'
  const results = await call('getResultsCommunityGroupEvent', { calEventsCommunityId: post._id, type })
  shownResults.value = { ...results, post }
  void openStandaloneDialog('viewResultsGroupWorkout', () => import('./viewResultsGroupWorkout.vue'))
}
