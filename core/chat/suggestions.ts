export type ChatSuggestion = {
  key: string
  label: string
  /** The text that is sent. */
  prompt: string
  /** Why it is suggested, for example "12 notes". */
  reason?: string
}
