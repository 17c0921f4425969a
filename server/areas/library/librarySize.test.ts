import { afterAll, expect, it, vi } from 'vitest'
import type * as store from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'

const size = { stored: 0, written: 0 }
vi.mock('../../store/store', async original => ({
  ...(await original<typeof store>()),
  lengthStored: (collection: string) => (collection === 'Workouts' ? size.stored : 0),
  lengthWritten: () => size.written,
}))

const server = await startTeamServer()
afterAll(server.stop)

it('refuses new items when the library is full, and does not count replaced versions', async () => {
  const { owner, collaborator } = server
  const content = { name: 'Fuerza', description: '', exercises: [] }
  const calls = [
    () => owner.call('addWorkoutPrivate', content),
    () => collaborator.call('addWorkoutToValidate', content),
    () => owner.call('duplicateProgramWorkout', 'sampleProgramRunning'),
  ]
  const outcomes = async () => {
    const codes = []
    for (const call of calls) codes.push(await codeOf(call()))
    return codes
  }
  size.written = 300_000_000
  expect(await outcomes()).toEqual(['done', 'done', 'done'])
  size.stored = 200_000_000
  expect(await outcomes()).toEqual(['libraryFull', 'libraryFull', 'libraryFull'])
  expect(await codeOf(owner.call('removeProgram', 'sampleProgramRunning'))).toBe('done')
})
