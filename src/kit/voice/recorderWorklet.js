/* global AudioWorkletProcessor, registerProcessor */
const SIZE = 4096

// Sends the samples of the first channel to the page, about ten times a second. Pauses are left out.
registerProcessor(
  'samples',
  class extends AudioWorkletProcessor {
    constructor() {
      super()
      this.isPaused = false
      this.samples = new Float32Array(SIZE)
      this.count = 0
      this.port.onmessage = ({ data }) => {
        this.isPaused = data !== 'resume'
        if (data !== 'end') return
        this.sendSamples()
        this.port.postMessage('ended')
      }
    }

    sendSamples() {
      this.port.postMessage(this.samples.slice(0, this.count))
      this.count = 0
    }

    process([[samples]]) {
      if (this.isPaused || !samples) return true
      if (this.count + samples.length > SIZE) this.sendSamples()
      this.samples.set(samples, this.count)
      this.count += samples.length
      return true
    }
  },
)
