const QUOTE_LIMIT = 60

/** Thrown when a repeat text can't be parsed. The message is a sentence for the person. */
export class UnreadableRepeat extends Error {
  override name = 'UnreadableRepeat'
}

export function shortened(text: string): string {
  return text.length > QUOTE_LIMIT ? `${text.slice(0, QUOTE_LIMIT - 3)}...` : text
}
