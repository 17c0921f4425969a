/** Records from the microphone into a WAV file. Used by `useRecording`. */
import { largestFile } from '@/both/uploads'
import worklet from './recorderWorklet.js?url&no-inline'
import { samplesIn, toSamples, wavOf } from '@/both/wav'

interface Listener {
  /**
   * Called about ten times a second, with the seconds that were recorded, the seconds that still fit into the file, and
   * the volume from 0 to 1.
   */
  onProgress(seconds: number, left: number, level: number): void
  /** The file has its maximum size. */
  onFull(): void
  /** A phone call or another app has taken the microphone. `isOver`: the recording cannot be continued. */
  onInterrupted(isOver: boolean): void
}

export type Microphone = Awaited<ReturnType<typeof openMicrophone>>

const loudness = (part: Float32Array) =>
  Math.sqrt(part.reduce((sum, sample) => sum + sample * sample, 0) / (part.length || 1))

/** Starts to record. Call this while handling a click, because iPhones do not allow it otherwise. */
export const openMicrophone = async ({ onProgress, onFull, onInterrupted }: Listener) => {
  const context = new AudioContext()
  const resumed = context.resume()
  let stream: MediaStream | undefined
  const release = () => {
    for (const track of stream?.getTracks() ?? []) track.stop()
    if (context.state !== 'closed') void context.close()
  }
  try {
    const audio = { channelCount: 1, echoCancellation: true, noiseSuppression: true }
    stream = await navigator.mediaDevices.getUserMedia({ audio })
    await Promise.all([resumed, context.audioWorklet.addModule(worklet)])
  } catch (error) {
    release()
    throw error
  }

  const track = stream.getTracks()[0]!
  const maxSamples = samplesIn(largestFile('VoiceNotes'))
  const parts: Int16Array<ArrayBuffer>[] = []
  let count = 0
  let flushed = () => {}
  const node = new AudioWorkletNode(context, 'samples', {
    numberOfOutputs: 0,
    channelCount: 1,
    channelCountMode: 'explicit',
  })
  node.port.onmessage = ({ data }: MessageEvent<Float32Array | 'ended'>) => {
    if (data === 'ended') return flushed()
    // The microphone is muted while another app uses it. It then records only silence.
    if (track.muted) return onInterrupted(false)
    const part = toSamples(data.subarray(0, maxSamples - count))
    parts.push(part)
    count += part.length
    onProgress(count / context.sampleRate, (maxSamples - count) / context.sampleRate, loudness(data))
    if (count === maxSamples) onFull()
  }
  context.createMediaStreamSource(stream).connect(node)
  track.onended = () => onInterrupted(true)
  track.onmute = () => onInterrupted(false)
  context.onstatechange = () => context.state !== 'running' && onInterrupted(false)

  return {
    pause: () => node.port.postMessage('pause'),
    resume() {
      node.port.postMessage('resume')
      context.resume().catch(() => onInterrupted(false))
    },
    release,
    /** Stops recording. Resolves with the file, without the pauses, and its length in seconds. */
    async finish() {
      await new Promise<void>(resolve => {
        flushed = resolve
        node.port.postMessage('end')
        // If a phone call has stopped the audio system, the worklet does not respond.
        setTimeout(resolve, 1000)
      })
      release()
      return { file: wavOf(parts, context.sampleRate), seconds: count / context.sampleRate }
    },
  }
}
