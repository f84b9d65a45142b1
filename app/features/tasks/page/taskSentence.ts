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

/**
 * The sentence of the note that contains the task, split around the task's words. "removed" if the
 * note no longer contains these words.
 */
export type TaskSentence =
  { kind: 'sentence'; before: string; words: string; after: string } | { kind: 'removed' }

/** Null if the task isn't linked to text, or if the sentence is the same as the task's name. */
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
  // Remove the formatting from the whole sentence at once, because bold text can begin before the
  // task's words and end within them.
  const plain = snippetText(marked, WORDS_BEGIN + WORDS_END)
  const [before = '', rest = ''] = plain.split(WORDS_BEGIN)
  const [words = '', after = ''] = rest.split(WORDS_END)
  return before === '' && after === '' && words === task.text
    ? null
    : { kind: 'sentence', before, words, after }
}
