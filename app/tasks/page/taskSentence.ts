import { stripInlineMarkdown } from '@fendles/core/note-text/plainWords'
import { checklistAnchorOf, resolveBlockAnchor } from '@fendles/core/tasks/blockAnchor'
import { sentenceAround } from '@fendles/core/tasks/sentenceAround'
import type { TaskRow } from '@fendles/core/tasks/taskRow'

type AnchoredTask = Pick<
  TaskRow,
  'text' | 'anchorStart' | 'anchorEnd' | 'anchorHash' | 'anchorText'
>

/** Where a task stands in its note. The three texts read as one. */
export type TaskSentence =
  | { kind: 'sentence'; before: string; words: string; after: string }
  /** Its words are no longer there. */
  | { kind: 'removed' }

/** Null for a task without a place in the text, and where the sentence is the task's name again. */
export function taskSentence(noteWords: string, task: AnchoredTask): TaskSentence | null {
  const anchor = checklistAnchorOf(task)
  if (anchor === null) return null
  const { start, end, state } = resolveBlockAnchor(noteWords, anchor)
  const sentence = state === 'drifted' ? null : sentenceAround(noteWords, { start, end })
  if (sentence === null) return { kind: 'removed' }
  const before = stripInlineMarkdown(noteWords.slice(sentence.start, start))
  const words = stripInlineMarkdown(noteWords.slice(start, end))
  const after = stripInlineMarkdown(noteWords.slice(end, sentence.end))
  return before === '' && after === '' && words === task.text
    ? null
    : { kind: 'sentence', before, words, after }
}
