import { collapseWhitespace, isBlank } from '@fendles/core/ids/textFolding'
import { lineStartOf } from '@fendles/core/note-text/lineStart'
import { shownLines } from '@fendles/core/note-text/previewLines'
import { movedWords, styledWordsOf } from '@fendles/core/note-text/wordStyles'
import type { TextRange } from '@fendles/core/text-merge/line-up/lineUpShape'
import { wholeLines } from '@fendles/core/values/wholeLines'
import type { AiTransformRequest } from '@fendles/core/wire/aiTransform'
import type { SelectedText } from '../editor/NoteOnPage'

/** The text that writing tools work on: the whole note or the selected text. */
export type AiTarget =
  | { kind: 'note' }
  /** The selected text as Markdown. */
  | { kind: 'words'; text: string; start: number }

export const NOTE_TARGET: AiTarget = { kind: 'note' }

export function captureAiTarget({ start, text }: Pick<SelectedText, 'start' | 'text'>): AiTarget {
  if (isBlank(text)) return NOTE_TARGET
  const lead = /^\n*/.exec(text)?.[0].length ?? 0
  return { kind: 'words', text: text.replace(/^\n+|\n+$/g, ''), start: start + lead }
}

export function aiTargetLine(target: AiTarget): string {
  return target.kind === 'note' ? 'The whole note' : `“${shownTextOf(target.text)}”`
}

export function aiTargetAccessibilityLabel(target: AiTarget): string {
  return target.kind === 'note' ? 'The whole note' : `Selected words: ${shownTextOf(target.text)}`
}

function shownTextOf(text: string): string {
  return collapseWhitespace(
    shownLines(text)
      .map((line) => line.text)
      .join(' '),
  )
}

/** The selection to send to the server. Null if the selected text can't be located any more. */
export function textToSend(
  content: string,
  target: AiTarget,
): Pick<AiTransformRequest, 'selection' | 'selectionStart'> | null {
  if (target.kind === 'note') return {}
  const from = startOf(content, target)
  if (from === null) return null
  const range = withMarkers(content, { from, to: from + target.text.length })
  return { selection: content.slice(range.from, range.to), selectionStart: range.from }
}

function startOf(content: string, { text, start }: { text: string; start: number }) {
  if (content.startsWith(text, start)) return start
  const found = content.indexOf(text)
  return found !== -1 && found === content.lastIndexOf(text) ? found : null
}

/** Widens the selection to include Markdown markers, so that bold text stays bold and a task stays a task. */
function withMarkers(content: string, chosen: TextRange): TextRange {
  let { from, to } = chosen
  for (const end of [to, from]) {
    const line = wholeLines(content, { from: end, to: end })
    const text = content.slice(line.from, line.to)
    const markerLength = lineStartOf(text).length
    // Begins with the innermost formatting: "word" grows to `_word_`, then to `**_word_**`.
    for (const inLine of styledWordsOf(text.slice(markerLength)).toReversed()) {
      const words = movedWords(inLine, line.from + markerLength)
      const isWhole = from <= words.wordsFrom && words.wordsTo <= to
      if (!isWhole || words.wordsFrom === words.wordsTo) continue
      from = Math.min(from, words.from)
      to = Math.max(to, words.to)
    }
    if (line.from <= from && from <= line.from + markerLength) from = line.from
  }
  return { from, to }
}
