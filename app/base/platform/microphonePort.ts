export type Hearing = {
  /** One channel, at the sample rate of all recordings. */
  onSound(samples: Int16Array<ArrayBuffer>): void
  /** The microphone stopped: it was unplugged, or a call began. */
  onLost(): void
}

/** Records until the returned function is called. The first time, the system asks the person for permission. */
export type OpenMicrophone = (hearing: Hearing) => Promise<() => void>

/** The person doesn't allow access to the microphone. */
export class MicrophoneRefusedError extends Error {
  override name = 'MicrophoneRefusedError'
}
