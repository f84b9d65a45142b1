import {
  type EditorState,
  type Extension,
  StateEffect,
  StateField,
  type Transaction,
  type TransactionSpec,
} from '@codemirror/state'
import { Decoration, type DecorationSet, EditorView, keymap } from '@codemirror/view'
import type { FileInText } from '@fendles/core/editor-messages/phoneMessages'
import { FILE_LINK, hasFile, linkedFileId } from '@fendles/core/files/fileLinks'
import { lineStartOf } from '@fendles/core/note-text/lineStart'
import { plainText } from '@fendles/core/note-text/plainText'
import { movedWords, type StyledWords, styledWordsOf } from '@fendles/core/note-text/wordStyles'
import { type FileReference, FileWidget } from './fileWidget'
import { landmarks } from './landmarks'
import { isInCode } from './noteBlocks'
import type { Range } from './styledParts'

type FileRange = Range &
  FileReference & {
    /** Whether the line contains nothing else. */
    isAlone: boolean
    /** Tables draw the files in their cells themselves. */
    isInTable: boolean
  }

/** Pictures as "data:" addresses, by file id. Null for those that couldn't be loaded. */
export type Pictures = ReadonlyMap<string, string | null>

type Shown = {
  ranges: readonly FileRange[]
  files: ReadonlyMap<string, FileInText>
  pictures: Pictures
  /** Where the selected files begin. */
  selected: readonly number[]
  drawn: DecorationSet
}

export const setFiles = StateEffect.define<readonly FileInText[]>()
export const setPicture = StateEffect.define<{ id: string; data: string | null }>()
/** Requests missing pictures again. They may have become available while the note wasn't shown. */
export const forgetAbsentPictures = StateEffect.define()

/**
 * All files in the note's text. Those outside the visible area are included, because the page would
 * jump while scrolling if their height wasn't known.
 */
const shownFiles = StateField.define<Shown>({
  create(state) {
    const ranges = rangesIn(state, { from: 0, to: state.doc.length })
    const nothing = { ranges, files: new Map(), pictures: new Map(), selected: [] }
    return { ...nothing, drawn: draw(nothing) }
  },
  update(shown, transaction) {
    let { ranges, files, pictures, selected } = shown
    if (transaction.docChanged) ranges = movedRanges(ranges, transaction)
    for (const effect of transaction.effects) {
      if (effect.is(setFiles)) {
        // Keeps files that were cut from the note, so that they can be put back.
        files = new Map([...files, ...effect.value.map((file) => [file.id, file] as const)])
      }
      if (effect.is(setPicture)) {
        pictures = new Map(pictures).set(effect.value.id, effect.value.data)
      }
      if (effect.is(forgetAbsentPictures)) {
        pictures = new Map([...pictures].filter(([, data]) => data !== null))
      }
    }
    const covered = startsIn(ranges, transaction.newSelection.main)
    if (covered.join() !== selected.join()) selected = covered
    const next = { ranges, files, pictures, selected }
    const isSame =
      ranges === shown.ranges &&
      files === shown.files &&
      pictures === shown.pictures &&
      selected === shown.selected
    return isSame ? shown : { ...next, drawn: draw(next) }
  },
  provide: (field) => [
    EditorView.decorations.from(field, ({ drawn }) => drawn),
    EditorView.atomicRanges.of(({ state }) => state.field(field).drawn),
  ],
})

function startsIn(ranges: readonly FileRange[], selection: Range): number[] {
  return ranges
    .filter(({ from, to }) => selection.from <= from && to <= selection.to)
    .map(({ from }) => from)
}

function draw({ ranges, files, pictures, selected }: Omit<Shown, 'drawn'>): DecorationSet {
  const outsideTables = ranges.filter(({ isInTable }) => !isInTable)
  return Decoration.set(
    outsideTables.map((range) => {
      const { id, from } = range
      const widget = new FileWidget(range, {
        file: files.get(id),
        picture: pictures.get(id),
        isSelected: selected.includes(from),
      })
      return Decoration.replace({ widget }).range(range.from, range.to)
    }),
  )
}

/** Usually only reads the changed lines, so that typing stays fast. */
function movedRanges(ranges: readonly FileRange[], transaction: Transaction) {
  const { changes, startState, state } = transaction
  if (fencesIn(startState) !== fencesIn(state)) {
    return rangesIn(state, { from: 0, to: state.doc.length })
  }
  let kept = ranges
  const added: FileRange[] = []
  changes.iterChangedRanges((fromA, toA, fromB, toB) => {
    const first = startState.doc.lineAt(fromA).from
    const last = startState.doc.lineAt(toA).to
    kept = kept.filter(({ from }) => from < first || from > last)
    added.push(...rangesIn(state, { from: fromB, to: toB }))
  })
  if (kept.length === 0 && added.length === 0) return ranges.length === 0 ? ranges : kept
  const moved = kept.map((range) => ({
    ...range,
    from: changes.mapPos(range.from, 1),
    to: changes.mapPos(range.to, -1),
  }))
  const all = [...moved, ...added].sort((a, b) => a.from - b.from)
  return all.filter(({ from }, index) => from !== all[index - 1]?.from)
}

/**
 * The fences around code, as a string to compare. If the string changes, the whole note is read
 * again, because links to files stay plain text inside code.
 */
function fencesIn(state: EditorState): string {
  const fences = state.field(landmarks).filter((mark) => mark.kind === 'fence')
  return fences.map(({ marker, isBare }) => marker + isBare).join()
}

function rangesIn(state: EditorState, { from, to }: Range): FileRange[] {
  const { doc } = state
  const ranges: FileRange[] = []
  const first = doc.lineAt(from)
  let at = first.from
  for (const text of doc.iterLines(first.number, doc.lineAt(to).number + 1)) {
    if (text.includes(FILE_LINK) && !isInCode(state, at)) ranges.push(...rangesInLine(text, at))
    at += text.length + 1
  }
  return ranges
}

function rangesInLine(text: string, start: number): FileRange[] {
  const { length } = lineStartOf(text)
  const isInTable = text.trimStart().startsWith('|')
  return styledWordsOf(text.slice(length)).flatMap((words) => {
    const id = fileOf(words)
    if (id === null) return []
    const { from, to, wordsFrom, wordsTo } = movedWords(words, length)
    const isPicture = words.style === 'picture'
    const caption = isPicture ? words.alt : plainText(text.slice(wordsFrom, wordsTo))
    const isAlone = text.slice(from, to) === text.trim()
    return [{ from: start + from, to: start + to, id, caption, isPicture, isAlone, isInTable }]
  })
}

/** The id of the file that a link or picture refers to. Null for other text. */
export function fileOf(words: StyledWords): string | null {
  if (words.style === 'picture') return linkedFileId(words.src)
  return words.style === 'link' ? linkedFileId(words.href) : null
}

export function isFileHere(state: EditorState, id: string): boolean {
  return state.field(shownFiles).files.has(id)
}

export function picturesIn(state: EditorState, words: string): Pictures {
  const { pictures } = state.field(shownFiles)
  return new Map([...pictures].filter(([id, picture]) => picture !== null && hasFile(words, id)))
}

/**
 * The pictures in the viewport that the app hasn't sent yet. `visibleRanges` can't be used instead,
 * because it excludes text that is drawn as something else, such as a picture.
 */
export function picturesToAskFor({ state, viewport }: EditorView): string[] {
  const { ranges, files, pictures } = state.field(shownFiles)
  return ranges
    .filter((range) => files.get(range.id)?.isPicture && !pictures.has(range.id))
    .filter(({ from, to }) => viewport.from <= to && from <= viewport.to)
    .map(({ id }) => id)
}

/** If a picture is alone on its line, text inserted next to it goes on another line. Otherwise returns null. */
export function writtenBesidePicture(
  state: EditorState,
  { from, to }: Range,
  text: string,
): TransactionSpec | null {
  const range = pictureBeside(state, from)
  if (!range) return null
  const isBefore = from === range.from
  if (isBefore && from < to) return null
  return {
    changes: { from, to, insert: isBefore ? `${text}\n` : `\n${text}` },
    selection: { anchor: from + text.length + (isBefore ? 0 : 1) },
    scrollIntoView: true,
  }
}

function typeBesidePicture(view: EditorView, from: number, to: number, text: string): boolean {
  const change = writtenBesidePicture(view.state, { from, to }, text)
  if (change) view.dispatch({ ...change, userEvent: 'input.type' })
  return change !== null
}

/**
 * At the start of a line, the first Backspace moves the caret next to the picture above. The next one deletes the
 * picture.
 */
function goBesidePicture({ state, dispatch }: EditorView): boolean {
  const { head, empty } = state.selection.main
  const line = state.doc.lineAt(head)
  if (!empty || head !== line.from || line.text === '' || !pictureBeside(state, head - 1)) {
    return false
  }
  dispatch({ selection: { anchor: head - 1 }, scrollIntoView: true, userEvent: 'select' })
  return true
}

function pictureBeside(state: EditorState, at: number): FileRange | undefined {
  // The editors of table cells don't have this field.
  return state
    .field(shownFiles, false)
    ?.ranges.find(
      ({ isPicture, isAlone, from, to }) => isPicture && isAlone && (at === from || at === to),
    )
}

export const filesInText: Extension = [
  shownFiles,
  EditorView.inputHandler.of(typeBesidePicture),
  keymap.of([{ key: 'Backspace', run: goBesidePicture }]),
]
