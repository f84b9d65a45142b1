import { clockNow } from '@fendles/app/base/platform/clock/clock'
import { keepsDays } from '@fendles/core/dates/phrases/keepsDays'

export type LineDraft = {
  text: string
  /** Dates in the text, such as "tomorrow", that the person chose to ignore. */
  dropped: readonly string[]
  writtenAt: number
}

export function isNamed({ text }: LineDraft): boolean {
  return text.trim() !== ''
}

/** Replaces the draft's text. Line breaks in pasted text become spaces. */
export function withText<Draft extends LineDraft>(draft: Draft, typed: string): Draft {
  const text = typed.replace(/[\r\n\u2028\u2029]+/g, ' ')
  const dropped = draft.dropped.filter((words) => text.includes(words))
  const now = clockNow()
  const writtenAt = keepsDays(draft.text, text, new Date(now)) ? draft.writtenAt : now
  return { ...draft, text, dropped, writtenAt }
}
