import { beforeEach, expect, test } from 'vitest'
import {
  changeTable,
  currentTable,
  filterClients,
  filterTags,
  limitClients,
  loadMoreClients,
  searchClients,
  sortTable,
  startList,
} from './listQuery'
import {
  allClientSelected,
  clientSelection,
  clientSelectionArray,
  clientsSelectedCount,
  endSelection,
  excludedClients,
  isSelected,
  selectAllClients,
  selectClient,
} from './selection'

const LAST_ACTIVITY = 'subscriptionData.compliance.lastCalEventCompleted'

beforeEach(() => {
  startList()
  endSelection()
})

test('a click on a head sorts, a second one turns the order round, another head keeps the direction', () => {
  const sorted = (head: string) => {
    sortTable(head)
    return [filterClients.value!.orderBy, filterClients.value!.order]
  }
  expect(sorted('nameSort')).toEqual(['personalData.name', -1])
  expect(sorted('nameSort')).toEqual(['personalData.name', 1])
  expect(sorted('planSort')).toEqual(['subscriptionData.plan_name', 1])
  expect(sorted('tagsClientSort')).toEqual([undefined, 1])
  expect(filterClients.value).toMatchObject({ asignated: true })
})

test('another table starts anew, but keeps status and team member', () => {
  filterClients.set({ ...filterClients.value, status: ['issue'], professional: 'Diego' })
  searchClients.set('ana')
  filterTags.set(['online'])
  loadMoreClients()
  sortTable('nameSort')
  changeTable('archived')
  const kept = { status: ['issue'], professional: 'Diego', tagsNames: true }
  const start = { orderBy: LAST_ACTIVITY, order: -1 }
  expect(filterClients.value).toEqual({ ...kept, ...start, asignated: null })
  expect([searchClients.value, filterTags.value, limitClients.value]).toEqual(['', undefined, 20])

  changeTable('invited')
  expect(filterClients.value!.asignated).toBe(null)
  changeTable('allActiveClients')
  expect(filterClients.value).toEqual({ ...kept, ...start })
  expect(currentTable.value).toBe('allActiveClients')
})

test('all but some are selected, until the selection ends and leaves nothing behind', () => {
  selectAllClients(true, 57)
  selectClient('one', false)
  selectClient('two', false)
  expect(clientsSelectedCount.value).toBe(55)
  expect(excludedClients.value).toEqual(['one', 'two'])
  selectClient('one', true)
  expect(clientsSelectedCount.value).toBe(56)
  expect([isSelected('one'), isSelected('two'), isSelected('never loaded')]).toEqual([true, false, true])

  endSelection()
  selectClient('three', true)
  expect([clientSelection.value, allClientSelected.value]).toEqual([true, false])
  expect([clientSelectionArray.value, excludedClients.value]).toEqual([['three'], []])
  selectClient('three', false)
  expect([clientSelection.value, excludedClients.value]).toEqual([undefined, []])
})
