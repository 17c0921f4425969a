let context: AudioContext | undefined

const resume = () => {
  if (context && context.state !== 'running') context.resume().catch(() => {})
}

/**
 * Turns sounds on. Call this while handling a click, because phones only allow sounds after a click. If the user goes
 * to another app and returns, sounds may only work again after the next click.
 */
export const allowSound = () => {
  try {
    if (!context) {
      context = new AudioContext()
      document.addEventListener('visibilitychange', resume)
      document.addEventListener('pointerup', resume)
    }
    resume()
  } catch (error) {
    console.warn('Sounds cannot be played on this device:', error)
  }
}

interface Tone {
  frequency: number
  /** In seconds, from the start of the sound to the start of this tone. */
  delay?: number
  /** In seconds. */
  duration: number
  volume: number
}
/** The tones of a bell that rings three times. */
const BELL = [0, 0.35, 0.7].flatMap(delay =>
  [520, 1108, 1743].map((frequency, at) => ({
    frequency,
    delay,
    duration: 1.4 / (at + 1),
    volume: 0.5 / (at + 1),
  })),
)
const SOUNDS = { ping: [{ frequency: 1318, duration: 0.25, volume: 0.5 }], bell: BELL } satisfies Record<
  string,
  Tone[]
>

const playTone = (audio: AudioContext, { frequency, delay = 0, duration, volume }: Tone) => {
  const start = audio.currentTime + delay
  const tone = new OscillatorNode(audio, { frequency })
  const loudness = new GainNode(audio, { gain: 0 })
  loudness.gain.setValueAtTime(volume, start)
  loudness.gain.exponentialRampToValueAtTime(0.001, start + duration)
  tone.connect(loudness).connect(audio.destination)
  tone.start(start)
  tone.stop(start + duration)
}

/** Plays a sound, if `allowSound` was called before. */
export const playSound = (name: keyof typeof SOUNDS) => {
  if (context?.state !== 'running') return
  for (const tone of SOUNDS[name]) playTone(context, tone)
}
