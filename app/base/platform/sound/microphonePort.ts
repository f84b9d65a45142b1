export type Hearing = {
  /** Mono, at `TRANSCRIBE_SAMPLE_RATE`. */
  onSound(samples: Int16Array<ArrayBuffer>): void
  /** The sound has stopped, for example because the microphone was unplugged or a call began. */
  onLost(): void
}

/** Records until the returned function is called. */
export type OpenMicrophone = (hearing: Hearing) => Promise<() => void>

export class MicrophoneRefusedError extends Error {
  override name = 'MicrophoneRefusedError'
}
