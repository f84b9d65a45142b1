const MAX_QUOTE_LENGTH = 60

/** `parseRepeat` catches this error and returns its message as the reason. */
export class UnreadableRepeat extends Error {
  override name = 'UnreadableRepeat'
}

export function shortened(text: string): string {
  return text.length > MAX_QUOTE_LENGTH ? `${text.slice(0, MAX_QUOTE_LENGTH - 3)}...` : text
}
