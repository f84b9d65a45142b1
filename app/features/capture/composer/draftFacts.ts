export type DraftFacts = {
  text: string
  /** The number of files below the text. */
  attachments: number
  /** The number of finished voice recordings. */
  recordingCount: number
  recording: boolean
}

export function draftIsEmpty({
  text,
  attachments,
  recordingCount,
  recording,
}: DraftFacts): boolean {
  return text.trim() === '' && attachments === 0 && recordingCount === 0 && !recording
}

export function canSend(facts: DraftFacts): boolean {
  return !draftIsEmpty(facts) && !facts.recording
}
