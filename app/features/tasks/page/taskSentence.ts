import { snippetText } from '@fendles/core/note-text/plainText'
import { readAnchor, resolveBlockAnchor } from '@fendles/core/tasks/blockAnchor'
import { sentenceAround } from '@fendles/core/tasks/sentenceAround'
import type { TaskRow } from '@fendles/core/tasks/taskRow'

const WORDS_BEGIN = '\ue000'
const WORDS_END = '\ue001'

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
export function taskSentence(noteText: string, task: AnchoredTask): TaskSentence | null {
  const anchor = readAnchor(task)
  if (anchor === null) return null
  const { start, end, state } = resolveBlockAnchor(noteText, anchor)
  const sentence = state === 'drifted' ? null : sentenceAround(noteText, { start, end })
  if (sentence === null) return { kind: 'removed' }
  const marked = [
    noteText.slice(sentence.start, start),
    WORDS_BEGIN,
    noteText.slice(start, end),
    WORDS_END,
    noteText.slice(end, sentence.end),
  ].join('')
  // Read as one: what is bold may begin before the words and end in them.
  const shown = snippetText(marked, WORDS_BEGIN + WORDS_END)
  const [before = '', rest = ''] = shown.split(WORDS_BEGIN)
  const [words = '', after = ''] = rest.split(WORDS_END)
  return before === '' && after === '' && words === task.text
    ? null
    : { kind: 'sentence', before, words, after }
}
