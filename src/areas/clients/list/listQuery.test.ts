import { beforeEach, expect, test, vi } from 'vitest'
import {
  changeTable,
  currentTable,
  filterClients,
  filterTags,
  limitClients,
  listArguments,
  loadMoreClients,
  setSortOrder,
  searchClients,
  sortTable,
  resetList,
} from './listQuery'
import {
  allClientSelected,
  clientSelection,
  clientSelectionArray,
  endSelection,
  excludedClients,
  isSelected,
  selectAllClients,
  selectClient,
  selectedClientsCounter,
} from './selection'

const callQuietly = vi.hoisted(() => vi.fn<() => Promise<string[]>>())
vi.mock('@/core/connection', () => ({ callQuietly, accounts: { userId: {} } }))

const LAST_ACTIVITY = 'subscriptionData.compliance.lastCalEventCompleted'

beforeEach(() => {
  resetList()
  endSelection()
})

test('sorts by a clicked column, reverses on the second click, and keeps the direction for another column', () => {
  const sortBy = (column: string) => {
    sortTable(column)
    return [filterClients.value!.orderBy, filterClients.value!.order]
  }
  expect(sortBy('nameSort')).toEqual(['personalData.name', -1])
  expect(sortBy('nameSort')).toEqual(['personalData.name', 1])
  expect(sortBy('planSort')).toEqual(['subscriptionData.plan_name', 1])
  expect(sortBy('tagsClientSort')).toEqual([undefined, 1])
  setSortOrder({ key: 'activeDateSort', descending: true })
  expect(filterClients.value).toMatchObject({ asignated: true, orderBy: 'createdAt', order: -1 })
})

test('resets search, tags and sort order for another table, but keeps the filters by status and team member', () => {
  filterClients.set({ ...filterClients.value, status: ['issue'], professional: 'Diego' })
  searchClients.set('ana')
  filterTags.set(['online'])
  loadMoreClients()
  sortTable('nameSort')
  changeTable('archived')
  const filters = { status: ['issue'], professional: 'Diego', tagsNames: true }
  const start = { orderBy: LAST_ACTIVITY, order: -1 }
  expect(filterClients.value).toEqual({ ...filters, ...start, asignated: null })
  expect([searchClients.value, filterTags.value, limitClients.value]).toEqual(['', undefined, 20])

  changeTable('invited')
  expect(filterClients.value!.asignated).toBe(null)
  changeTable('allActiveClients')
  expect(filterClients.value).toEqual({ ...filters, ...start })
  expect(currentTable.value).toBe('allActiveClients')
})

test('lists unconfirmed clients in their own table, and finds them by name in every table', () => {
  const isApart = () => listArguments()[4]?.apart
  expect(isApart()).toBe(false)
  searchClients.set('ana')
  expect(isApart()).toBeUndefined()
  changeTable('apart')
  expect(listArguments()[4]).toMatchObject({ apart: true })
  expect(listArguments()[4]).not.toHaveProperty('asignated')
})

test('selects all clients except some, and forgets them when the selection ends', async () => {
  callQuietly.mockResolvedValue(['one', 'two', 'not on screen'])
  const selection = selectAllClients(3)
  selectClient('one', false)
  expect([isSelected('one'), isSelected('two'), selectedClientsCounter()]).toEqual([false, true, 2])
  await selection
  selectClient('two', false)
  expect(selectedClientsCounter()).toBe(1)
  expect(excludedClients.value).toEqual(['one', 'two'])
  selectClient('one', true)
  expect(selectedClientsCounter()).toBe(2)
  expect(['one', 'two', 'not on screen', 'added since'].map(isSelected)).toEqual([true, false, true, false])

  endSelection()
  selectClient('three', true)
  expect([clientSelection.value, allClientSelected.value]).toEqual([true, false])
  expect([clientSelectionArray.value, excludedClients.value]).toEqual([['three'], []])
  selectClient('three', false)
  expect([clientSelection.value, excludedClients.value]).toEqual([undefined, []])
})
