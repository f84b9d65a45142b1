const QUOTE_LIMIT = 60

/** Ends the reading of a repeat text; the message says why in words for people. */
export class UnreadableRepeat extends Error {
  override name = 'UnreadableRepeat'
}

export function shortened(text: string): string {
  return text.length > QUOTE_LIMIT ? `${text.slice(0, QUOTE_LIMIT - 3)}...` : text
}
