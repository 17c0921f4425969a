// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import type { FirstStep } from '@/both/contract/dashboard'
import { callQuietly } from '@/core/connection'
import { loadFirstSteps, isBeginning } from './firstSteps'

vi.mock('@/core/connection', () => ({ callQuietly: vi.fn() }))
vi.mock('@/core/whoAmI', () => ({
  business: { value: undefined },
  isRole: () => true,
  permissions: { value: { addNewClientsCol: true, accessSessions: true } },
}))

it.each<[string, FirstStep[], boolean]>([
  ['has only added a client', ['client'], true],
  ['has no team and sells no plans', ['client', 'workout', 'session'], false],
])('decides whether required steps are missing for an owner who %s', async (_who, done, wanted) => {
  vi.mocked(callQuietly).mockResolvedValueOnce(done)
  await loadFirstSteps()
  expect(isBeginning.value).toBe(wanted)
})
