export type Hearing = {
  /** One channel, at the sample rate of all recordings. */
  onSound(samples: Int16Array<ArrayBuffer>): void
  /** For example, the microphone was unplugged or a call began. */
  onLost(): void
}

/** Records until the returned function is called. */
export type OpenMicrophone = (hearing: Hearing) => Promise<() => void>

export class MicrophoneRefusedError extends Error {
  override name = 'MicrophoneRefusedError'
}
