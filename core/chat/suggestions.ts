/** Something that one can ask, offered for a tap. */
export type ChatSuggestion = {
  key: string
  label: string
  /** What is sent. */
  prompt: string
  /** Why it is offered, such as "12 notes". */
  reason?: string
}
