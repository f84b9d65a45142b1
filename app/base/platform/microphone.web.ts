import { toSpeechRate } from '@fendles/core/recordings/toSpeechRate'
import { keepScreenOn } from './keepScreenOn'
import { MicrophoneRefusedError, type OpenMicrophone } from './microphonePort'

/** Runs beside the page, which is too busy to miss no sample. A browser gives it 128 at a time. */
const COLLECTOR = `registerProcessor('collector', class extends AudioWorkletProcessor {
  samples = new Float32Array(2048)
  length = 0
  process([[channel]]) {
    if (!channel) return true
    this.samples.set(channel, this.length)
    this.length += channel.length
    if (this.length === this.samples.length) {
      this.port.postMessage(this.samples)
      this.length = 0
    }
    return true
  }
})`

export const openMicrophone: OpenMicrophone = async ({ onSound, onLost }) => {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true }).catch((error) => {
    const isRefused = error instanceof DOMException && error.name === 'NotAllowedError'
    throw isRefused ? new MicrophoneRefusedError() : error
  })
  const context = new AudioContext()
  // A phone ends the recording of its browser when the screen goes dark.
  const letScreenRest = keepScreenOn()
  const close = () => {
    letScreenRest()
    for (const track of stream.getTracks()) track.stop()
    void context.close()
  }
  try {
    const address = URL.createObjectURL(new Blob([COLLECTOR], { type: 'text/javascript' }))
    await context.audioWorklet.addModule(address)
    URL.revokeObjectURL(address)
    const collector = new AudioWorkletNode(context, 'collector', { channelCount: 1 })
    const convert = toSpeechRate(context.sampleRate)
    collector.port.onmessage = ({ data }) => onSound(convert(data))
    context.createMediaStreamSource(stream).connect(collector)
    await context.resume()
  } catch (error) {
    close()
    throw error
  }
  for (const track of stream.getTracks()) track.addEventListener('ended', onLost)
  // On iPhones a call does this.
  context.addEventListener('statechange', () => {
    if (context.state !== 'running' && context.state !== 'closed') onLost()
  })
  return close
}
