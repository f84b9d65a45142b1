import type { EditorState } from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import { lineStartOf } from '@fendles/core/note-text/lineStart'
import { TYPED_NUMBER } from '@fendles/core/note-text/typedStarts'
import { movedWords, type StyledWords, styledWordsOf } from '@fendles/core/note-text/wordStyles'
import { escapeBlockStart } from '@fendles/core/note-text/writing/lineStartEscapes'
import { leadingMarkersLength } from '../caretAtText'
import { codeAround } from '../landmarks'
import { isAtLineStart, wholeLinesIn } from '../linesIn'
import { isInCode } from '../noteBlocks'
import type { Range } from '../styledParts'
import { clipboardContent, withMarkdown } from './clipboardContent'
import { reindentList } from './reindentList'

/** Words from the middle of bold text stay bold in other programs. In notes, they look like the text around them. */
type CopiedMarkdown = { forNotes: string; forOtherPrograms: string }

/** Other programs get the text as people see it, not its Markdown. */
export const copying = EditorView.domEventHandlers({
  copy: copySelected,
  cut: copySelected,
})

function copySelected(event: ClipboardEvent, view: EditorView): boolean {
  const { main } = view.state.selection
  const data = event.clipboardData
  // Without a selection, the editor would copy the whole line and overwrite the clipboard.
  if (main.empty) return true
  const isCode = [main.from, main.to].every((at) => isInCode(view.state, at))
  // Code is copied unchanged.
  if (!data || (isCode && missingFences(view.state, main).join('') === '')) return false
  const { forNotes, forOtherPrograms } = selectedMarkdown(view.state, main)
  const { html, text } = clipboardContent(forOtherPrograms)
  data.setData('text/html', withMarkdown(html, forNotes))
  data.setData('text/plain', text)
  event.preventDefault()
  if (event.type === 'cut' && !view.state.readOnly) {
    view.dispatch({ changes: main, scrollIntoView: true, userEvent: 'delete.cut' })
  }
  return true
}

/** Completes the markers of the selected text: "old** and" becomes "**old** and". */
export function selectedMarkdown(state: EditorState, selected: Range): CopiedMarkdown {
  const { forNotes, forOtherPrograms } = withMarkers(state, selected)
  const [opening, closing] = missingFences(state, selected)
  const withFences = (markdown: string) =>
    opening + (closing ? markdown.replace(/\n?$/, '\n') : markdown) + closing
  return { forNotes: withFences(forNotes), forOtherPrograms: withFences(forOtherPrograms) }
}

/** If the selection begins or ends inside code, it lacks one of the fences. */
function missingFences(state: EditorState, { from, to }: Range): [string, string] {
  const { doc } = state
  const [first, last] = [from, to].map((at) => {
    const code = codeAround(state, doc.lineAt(at).from)
    const isInside = code && doc.lineAt(code.open).to < at && at <= (code.close ?? at)
    return isInside ? code : null
  })
  if (first?.open === last?.open) return ['', '']
  return [first ? `${doc.lineAt(first.open).text}\n` : '', last ? last.marker : '']
}

function withMarkers(state: EditorState, selected: Range): CopiedMarkdown {
  const { doc } = state
  const lines = wholeLinesIn(state, selected)
  if (lines) {
    const markdown = keepFirstWords(state, lines.from, doc.sliceString(lines.from, lines.to))
    return { forNotes: markdown, forOtherPrograms: reindentList(markdown, '') }
  }
  const { from: start, to } = withoutMarkersAtEnds(state, selected)
  const line = doc.lineAt(start)
  // People can't select the bullet or checkbox before the first words, so include it.
  const from = to > line.to && isAtLineStart(state, start) ? line.from : start
  const opening = stylesAround(state, from)
  const closing = stylesAround(state, to)
  const whole = withMarkersAround(opening, { from, to })
  const isInMiddle = (words: StyledWords) => words.from < whole.from && whole.to < words.to
  const text = doc.sliceString(from, to)
  const trimmed = text.trim()
  if (trimmed === '') return { forNotes: text, forOtherPrograms: text }
  // "** old**" wouldn't be bold, so the markers go directly around the words.
  const [spaceBefore = '', spaceAfter = ''] = text.split(trimmed)
  const complete = (isWanted: (words: StyledWords) => boolean) => {
    const words = [
      ...opening.filter(isWanted).map((words) => doc.sliceString(words.from, words.wordsFrom)),
      trimmed,
      ...closing
        .filter(isWanted)
        .map((words) => doc.sliceString(words.wordsTo, words.to))
        .reverse(),
    ].join('')
    return spaceBefore + keepFirstWords(state, from + spaceBefore.length, words) + spaceAfter
  }
  const withAllMarkers = complete(() => true)
  return {
    // Words from the middle of bold text are copied without `**`, so that they look like the text
    // into which they are pasted.
    forNotes: complete((words) => !isInMiddle(words)),
    forOtherPrograms: reindentList(withAllMarkers, ''),
  }
}

/**
 * In the middle of a line, and in a line below text, "24. December" isn't a list item. Without a backslash, it would
 * become one where it is pasted, or lose its number.
 */
function keepFirstWords(state: EditorState, from: number, markdown: string): string {
  const line = state.doc.lineAt(from)
  const isAfterMarkers = line.from + leadingMarkersLength(state, line) <= from
  const isText = isAfterMarkers && (from > line.from || TYPED_NUMBER.test(line.text))
  if (!isText || isInCode(state, from)) return markdown
  return markdown.replace(/^.+/, (words) => escapeBlockStart(words, { isFirst: true }))
}

/** Leaves out, for example, the hidden `**` of a bold word that ends right before the selection. */
function withoutMarkersAtEnds(state: EditorState, selected: Range): Range {
  let { from, to } = selected
  for (const words of stylesAround(state, from).reverse()) {
    if (words.wordsTo <= from) from = words.to
  }
  for (const words of stylesAround(state, to).reverse()) {
    if (to <= words.wordsFrom) to = words.from
  }
  return { from, to }
}

/** People can't select hidden markers, so this adds those around a link or bold words selected from end to end. */
function withMarkersAround(around: readonly StyledWords[], selected: Range): Range {
  return around.reduceRight(
    ({ from, to }, words) =>
      from <= words.wordsFrom && words.wordsTo <= to
        ? { from: Math.min(from, words.from), to: Math.max(to, words.to) }
        : { from, to },
    selected,
  )
}

/** Outermost first. */
function stylesAround({ doc }: EditorState, at: number): StyledWords[] {
  const line = doc.lineAt(at)
  const { length } = lineStartOf(line.text)
  return styledWordsOf(line.text.slice(length))
    .map((words) => movedWords(words, line.from + length))
    .filter(({ from, to }) => from < at && at < to)
}
