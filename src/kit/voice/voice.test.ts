// @vitest-environment happy-dom
import { effectScope } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import { useRecording } from './useRecording'
import { durationText, toSamples, wavOf } from '@/both/wav'

const { openMicrophone } = vi.hoisted(() => ({ openMicrophone: vi.fn() }))
vi.mock('./microphone', () => ({ openMicrophone }))

const microphone = () => ({
  pause: vi.fn(),
  resume: vi.fn(),
  release: vi.fn(),
  finish: vi.fn(async () => ({ file: new Blob(['…']), seconds: 2.5 })),
})
const scope = effectScope()
const record = (finished?: Parameters<typeof useRecording>[0]) => scope.run(() => useRecording(finished))!
beforeEach(() => openMicrophone.mockReset())

it('writes one channel of samples as a WAV file', async () => {
  const parts = [new Float32Array([0, 0.5]), new Float32Array([-2])].map(toSamples)
  const bytes = new DataView(await wavOf(parts, 48_000).arrayBuffer())
  expect([bytes.byteLength, bytes.getUint32(24, true), bytes.getUint32(40, true)]).toEqual([50, 48_000, 6])
  expect([44, 46, 48].map(at => bytes.getInt16(at, true))).toEqual([0, 16_383, -32_767])
})

it('formats a duration as minutes and seconds', () => {
  expect([2.5, 67, 3725].map(durationText)).toEqual(['00:02', '01:07', '02:05'])
})

it('releases the microphone if the user allows it only after closing the recorder', async () => {
  const late = microphone()
  let grant = (_: object) => {}
  openMicrophone.mockReturnValue(new Promise(resolve => (grant = resolve)))
  const { start, discard, state } = record()
  const started = start()
  discard()
  grant(late)
  await started
  expect(late.release).toHaveBeenCalled()
  expect(state.value).toBe('idle')
})

it('does not pass on a recording that was discarded while it was being finished', async () => {
  const finished = vi.fn()
  openMicrophone.mockImplementation(async () => microphone())
  const { start, discard, finish, recording } = record(finished)
  await start()
  const first = finish()
  discard()
  await first
  expect(finished).not.toHaveBeenCalled()
  await start()
  await finish()
  expect(finished).toHaveBeenCalledOnce()
  expect(recording.value!.duration).toBe('00:02')
})

it('can record after the microphone was denied at the first attempt', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  openMicrophone.mockRejectedValueOnce(new Error('NotAllowedError')).mockResolvedValue(microphone())
  const { start, state, isRefused } = record()
  await start()
  expect([state.value, isRefused.value]).toEqual(['idle', true])
  await start()
  expect([state.value, isRefused.value]).toEqual(['recording', false])
})
