// @vitest-environment happy-dom
import { describe, expect, it, vi } from 'vitest'
import type { Automation } from '@/both/contract/automations'
import { emptyAutomations, findProblems, readAutomations, writeAutomations, type OptionType } from './values'

vi.mock('@/collections', async () => ({
  NutritionPlans: {
    findOne: (id: string) => (id === 'plan' ? { _id: id, name: 'Mediterranean' } : undefined),
  },
  GroupsPlanNutri: {
    findOne: (id: string) => ({ Core_plan_P: { name: 'Core plan' }, group: { name: 'Group' } })[id],
  },
  Programs: { findOne: () => undefined },
  Professionals: { findOne: () => undefined },
}))
vi.mock('@/core/whoAmI', () => ({ professional: { value: { _id: 'P' } }, teamCollaborators: {} }))
const { getNameNutri, getNameProgram, startAuto, startWorkout } = await import('./names')

const STORED: Automation[] = [
  { id: '1', type: 'iniChat', message: 'Hi' },
  { id: '2', type: 'clientTags', tags: ['one', 'two'], overWriteTags: true },
  { id: '3', type: 'collaborator', collaboratorId: ['a'] },
  { id: '4', type: 'autoForm', formId: ['f'] },
  { id: '5', type: 'workoutProgram', programId: 'p', startDate: 'nextDayP' },
  { id: '6', type: 'groupNutrition', groupId: ['g'] },
  { id: '7', type: 'limitChat', numLimitChat: '0' },
  { id: '8', type: 'initiatePlan', startDate: 'dayMonth', dayStart: '15' },
  { id: '9', type: 'archiveClient', days: '30' },
  { id: '10', type: 'clientServices', services: ['Entrenamiento', 'Nutrición'] },
]
const ALL = STORED.map(({ type }) => type as OptionType)
const withoutIds = (list: readonly Automation[]) => list.map(({ id: _id, ...element }) => element)

describe('automations in the form', () => {
  it('are stored again unchanged, with new ids, without kinds that the dialog does not offer', () => {
    const voucher: Automation = { type: 'sessionsBonus', name: 'Ten', sessions: '10' }
    const written = writeAutomations(readAutomations([voucher, ...STORED].reverse(), ALL), ALL)
    expect(withoutIds(written)).toEqual(withoutIds(STORED))
    expect(written.some(({ id }) => !id || STORED.some(stored => stored.id === id))).toBe(false)
    const offered = ALL.filter(type => type !== 'archiveClient')
    expect(writeAutomations(readAutomations(STORED, offered), offered)).toHaveLength(9)
  })

  it('are not stored while they are incomplete, and the errors name the empty fields', () => {
    const nothing = { ...emptyAutomations(), ticked: ALL }
    expect(Object.keys(findProblems(nothing)).sort()).toEqual(
      [
        'message',
        'tags',
        'collaborators',
        'forms',
        'program',
        'programStart',
        'nutrition',
        'chatLimit',
        'planStart',
        'days',
      ].sort(),
    )
    expect(writeAutomations(nothing, ALL)).toEqual([])
    const started = {
      ...nothing,
      programStart: 'buyDayP',
      planStart: 'dayMonth',
      dayStart: 32,
      message: 'Hi',
    }
    expect(Object.keys(findProblems(started))).toEqual(expect.arrayContaining(['program', 'dayStart']))
    expect(withoutIds(writeAutomations(started, ALL))).toEqual([{ type: 'iniChat', message: 'Hi' }])
    expect(findProblems(emptyAutomations())).toEqual({})
  })
})

it('returns the names of programs and nutrition plans, or an empty text for deleted ones', () => {
  const names = ['plan', 'Grupo - Core plan', 'Group-Core plan', 'group', 'deleted', 'Grupo - Gone']
  expect(names.map(getNameNutri)).toEqual(['Mediterranean', 'Core plan', 'Core plan', 'Group', '', ''])
  expect(getNameProgram('deleted')).toBe('')
  expect([startWorkout('dayMonth'), startAuto('buyDayP'), startAuto('constructor')]).toEqual(['', '', ''])
  expect(startAuto('dayMonth')).toContain('DAYMONTH')
})
