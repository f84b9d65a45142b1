/** Plays one sound at a time, and keeps playing when the person opens another page. */
export type Sound = {
  /** Replaces the current sound and goes to `seconds`. */
  load(next: { address: string; title: string; seconds: number }): Promise<void>
  play(): void
  pause(): void
  seek(seconds: number): void
  close(): void
}

export type SoundNews = {
  isPaused: boolean
  isOver: boolean
  seconds: number
  /** In seconds. 0 while it is unknown. */
  length: number
}

export type OpenSound = (onNews: (news: SoundNews) => void) => Sound
