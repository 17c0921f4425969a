const HEADER = 44

/** Creates a WAV file with one channel of 16-bit samples. `rate` is the number of samples per second. */
export const wavOf = (parts: readonly Int16Array<ArrayBuffer>[], rate: number) => {
  const size = parts.reduce((sum, part) => sum + part.byteLength, 0)
  const header = new DataView(new ArrayBuffer(HEADER))
  const write = (at: number, text: string) =>
    [...text].forEach((letter, index) => header.setUint8(at + index, letter.charCodeAt(0)))
  write(0, 'RIFF')
  header.setUint32(4, HEADER - 8 + size, true)
  write(8, 'WAVEfmt ')
  header.setUint32(16, 16, true)
  header.setUint16(20, 1, true)
  header.setUint16(22, 1, true)
  header.setUint32(24, rate, true)
  header.setUint32(28, rate * 2, true)
  header.setUint16(32, 2, true)
  header.setUint16(34, 16, true)
  write(36, 'data')
  header.setUint32(40, size, true)
  return new Blob([header, ...parts], { type: 'audio/wav' })
}

/** Returns the number of samples that fit into a file of `size` bytes. */
export const samplesIn = (size: number) => Math.floor((size - HEADER) / 2)

export const toSamples = (part: Float32Array) =>
  Int16Array.from(part, sample => Math.max(-1, Math.min(1, sample)) * 32767)

/** Formats a duration as 02:35. Hours are left out. */
export const durationText = (seconds: number) =>
  [Math.floor(seconds / 60) % 60, Math.floor(seconds) % 60]
    .map(part => String(part).padStart(2, '0'))
    .join(':')
