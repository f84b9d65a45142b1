export type LineDraft = { text: string; dropped: readonly string[] }

/** Without a name there is nothing to save. */
export function isNamed({ text }: LineDraft): boolean {
  return text.trim() !== ''
}

/** A draft with what its line says now. Pasted lines become one, and a dropped date may be gone. */
export function withText<Draft extends LineDraft>(draft: Draft, typed: string): Draft {
  const text = typed.replace(/[\r\n\u2028\u2029]+/g, ' ')
  return { ...draft, text, dropped: draft.dropped.filter((words) => text.includes(words)) }
}
