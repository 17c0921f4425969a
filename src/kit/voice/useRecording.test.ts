import { afterEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { useRecording } from './useRecording'

type Listener = Parameters<typeof import('./microphone').openMicrophone>[0]
let listener: Listener
let seconds = 0
const microphone = {
  pause: vi.fn(),
  resume: vi.fn(),
  release: vi.fn(),
  finish: async () => ({ file: new Blob(['…']), seconds }),
}
vi.mock('./microphone', () => ({
  openMicrophone: async (given: Listener) => {
    listener = given
    return microphone
  },
}))

const scope = effectScope()
afterEach(() => scope.stop())

it('reports an interruption by the phone, and does not send the interrupted recording without the user', async () => {
  const finished = vi.fn()
  const { state, isInterrupted, recording, start, togglePause, finish } = scope.run(() =>
    useRecording(finished),
  )!
  await start()
  listener.onInterrupted(false)
  expect([state.value, isInterrupted.value, microphone.pause.mock.calls.length]).toEqual(['paused', true, 1])
  togglePause()
  expect([state.value, isInterrupted.value]).toEqual(['recording', false])
  seconds = 3
  listener.onInterrupted(true)
  await vi.waitFor(() => expect(state.value).toBe('ready'))
  expect([isInterrupted.value, recording.value!.duration]).toEqual([true, '00:03'])

  await start()
  seconds = 0
  listener.onInterrupted(true)
  await vi.waitFor(() => expect(state.value).toBe('idle'))
  expect([isInterrupted.value, recording.value]).toEqual([true, undefined])
  expect(finished).not.toHaveBeenCalled()

  await start()
  seconds = 2
  await finish()
  expect(finished).toHaveBeenCalledOnce()
})
