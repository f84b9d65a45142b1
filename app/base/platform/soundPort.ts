/** One sound at a time, which goes on playing while the person does other things. */
export type Sound = {
  /** Takes the place of the sound before, and rests at that second. */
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
  /** Of the whole sound; 0 while nobody knows. */
  length: number
}

export type OpenSound = (onNews: (news: SoundNews) => void) => Sound
