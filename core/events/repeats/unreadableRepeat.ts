const MAX_QUOTE_LENGTH = 60

/** Thrown when a repeat text can't be parsed. The message is a sentence for the person. */
export class UnreadableRepeat extends Error {
  override name = 'UnreadableRepeat'
}

export function shortened(text: string): string {
  return text.length > MAX_QUOTE_LENGTH ? `${text.slice(0, MAX_QUOTE_LENGTH - 3)}...` : text
}
