import { createResampler } from '@fendles/core/recordings/createResampler'
import { keepScreenOn } from '../background/keepScreenOn'
import { MicrophoneRefusedError, type OpenMicrophone } from './microphonePort'

/** Collects samples, 128 at a time. Runs in the audio thread, because the page could miss some. */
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
  // Phones stop recording in the browser when the screen turns off.
  const releaseScreen = keepScreenOn()
  const close = () => {
    releaseScreen()
    for (const track of stream.getTracks()) track.stop()
    void context.close()
  }
  try {
    const address = URL.createObjectURL(new Blob([COLLECTOR], { type: 'text/javascript' }))
    await context.audioWorklet.addModule(address)
    URL.revokeObjectURL(address)
    const collector = new AudioWorkletNode(context, 'collector', { channelCount: 1 })
    const convert = createResampler(context.sampleRate)
    collector.port.onmessage = ({ data }) => onSound(convert(data))
    context.createMediaStreamSource(stream).connect(collector)
    await context.resume()
  } catch (error) {
    close()
    throw error
  }
  for (const track of stream.getTracks()) track.addEventListener('ended', onLost)
  // On iPhones, a call interrupts the audio context.
  context.addEventListener('statechange', () => {
    if (context.state !== 'running' && context.state !== 'closed') onLost()
  })
  return close
}
