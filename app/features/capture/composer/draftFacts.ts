/** What a draft holds, as far as it decides what the composer does. */
export type DraftFacts = {
  text: string
  attachments: number
  takes: number
  /** A voice take is running. */
  recording: boolean
}

export function draftIsEmpty({ text, attachments, takes, recording }: DraftFacts): boolean {
  return text.trim() === '' && attachments === 0 && takes === 0 && !recording
}

/** A take that still runs is worth keeping, but can't be sent yet. */
export function canSend(facts: DraftFacts): boolean {
  return !draftIsEmpty(facts) && !facts.recording
}
