import { largestFile } from '@/both/uploads'
import worklet from './recorderWorklet.js?url&no-inline'
import { samplesIn, toSamples, wavOf } from '@/both/wav'

interface Listener {
  /** How many seconds were recorded, how many still fit into a file, and how loud it is, from 0 to 1. */
  heard(seconds: number, left: number, level: number): void
  /** The file is full. */
  filled(): void
  /** A call or another app has taken the microphone, for a while or for good. */
  interrupted(isOver: boolean): void
}

export type Microphone = Awaited<ReturnType<typeof openMicrophone>>

const loudness = (part: Float32Array) =>
  Math.sqrt(part.reduce((sum, sample) => sum + sample * sample, 0) / (part.length || 1))

/** Records at once. To be called within a tap, since iPhones refuse the sound otherwise. */
export const openMicrophone = async ({ heard, filled, interrupted }: Listener) => {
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
  const most = samplesIn(largestFile('VoiceNotes'))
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
    // What a microphone hears that was taken away is silence.
    if (track.muted) return interrupted(false)
    const part = toSamples(data.subarray(0, most - count))
    parts.push(part)
    count += part.length
    heard(count / context.sampleRate, (most - count) / context.sampleRate, loudness(data))
    if (count === most) filled()
  }
  context.createMediaStreamSource(stream).connect(node)
  track.onended = () => interrupted(true)
  track.onmute = () => interrupted(false)
  context.onstatechange = () => context.state !== 'running' && interrupted(false)

  return {
    pause: () => node.port.postMessage('pause'),
    resume() {
      node.port.postMessage('resume')
      context.resume().catch(() => interrupted(false))
    },
    release,
    /** Gives what was recorded, pauses left out, and how many seconds it lasts. */
    async finish() {
      await new Promise<void>(resolve => {
        flushed = resolve
        node.port.postMessage('end')
        // A sound system that a phone call has stopped does not answer.
        setTimeout(resolve, 1000)
      })
      release()
      return { file: wavOf(parts, context.sampleRate), seconds: count / context.sampleRate }
    },
  }
}
