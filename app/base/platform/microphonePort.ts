export type Hearing = {
  /** One channel, at the rate of all recordings. */
  onSound(samples: Int16Array<ArrayBuffer>): void
  /** The microphone went away: unplugged, or taken by a call. */
  onLost(): void
}

/** Listens until the returned function is called. The first time, the phone asks the person. */
export type OpenMicrophone = (hearing: Hearing) => Promise<() => void>

/** The person doesn't let the app listen. */
export class MicrophoneRefusedError extends Error {
  override name = 'MicrophoneRefusedError'
}
