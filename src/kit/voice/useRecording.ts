import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { openMicrophone, type Microphone } from './microphone'
import { durationText } from '@/both/wav'

type State = 'idle' | 'asking' | 'recording' | 'paused' | 'finishing' | 'ready'

export interface Recording {
  file: Blob
  /** The address for a player. Valid until `discard` is called. */
  url: string
  duration: string
}

/**
 * Records a voice note, and holds the state of the recording, from the first click to the finished file. `discard`
 * discards the recording at any time and releases the microphone.
 */
export const useRecording = (finished?: (recording: Recording) => void) => {
  const state = ref<State>('idle')
  const isRefused = ref(false)
  const isInterrupted = ref(false)
  const seconds = ref(0)
  const secondsLeft = ref(Infinity)
  const level = ref(0)
  const recording = shallowRef<Recording>()
  let microphone: Microphone | undefined
  /** Increased by `discard`, so that late events of the discarded recording are ignored. */
  let run = 0

  const discard = () => {
    run++
    microphone?.release()
    microphone = undefined
    if (recording.value) URL.revokeObjectURL(recording.value.url)
    recording.value = undefined
    state.value = 'idle'
    seconds.value = level.value = 0
    secondsLeft.value = Infinity
    isRefused.value = isInterrupted.value = false
  }

  const updateProgress = (length: number, left: number, loudness: number) => {
    seconds.value = length
    secondsLeft.value = left
    level.value = loudness
  }

  /**
   * Pauses the recording, so that the user can continue it. If the recording cannot be continued (`isOver`), finishes
   * it.
   */
  const interrupt = (isOver: boolean) => {
    if (!['recording', 'paused'].includes(state.value)) return
    isInterrupted.value ||= isOver || state.value === 'recording'
    if (isOver) return void finish()
    microphone?.pause()
    state.value = 'paused'
  }

  const start = async () => {
    discard()
    const own = run
    state.value = 'asking'
    try {
      const opened = await openMicrophone({
        onProgress: updateProgress,
        onFull: () => own === run && void finish(),
        onInterrupted: isOver => own === run && interrupt(isOver),
      })
      if (own !== run) return opened.release()
      microphone = opened
      state.value = 'recording'
    } catch (error) {
      console.error(error)
      if (own !== run) return
      state.value = 'idle'
      isRefused.value = true
    }
  }

  const togglePause = () => {
    const isPausing = state.value === 'recording'
    if (isPausing) microphone!.pause()
    else {
      isInterrupted.value = false
      microphone!.resume()
    }
    state.value = isPausing ? 'paused' : 'recording'
  }

  const finish = async () => {
    if (!microphone || state.value === 'finishing') return
    const own = run
    state.value = 'finishing'
    const { file, seconds: length } = await microphone.finish()
    if (own !== run) return
    microphone = undefined
    if (!length) {
      state.value = 'idle'
      return
    }
    recording.value = { file, url: URL.createObjectURL(file), duration: durationText(length) }
    state.value = 'ready'
    if (!isInterrupted.value) finished?.(recording.value)
  }

  onScopeDispose(discard)
  const time = computed(() => durationText(seconds.value))
  return {
    state,
    isRefused,
    isInterrupted,
    time,
    secondsLeft,
    level,
    recording,
    start,
    togglePause,
    finish,
    discard,
  }
}
