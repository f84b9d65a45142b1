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
import { plainText } from '@fendles/core/note-text/plainText'
import { FileWidget, type StandingFile } from './fileWidget'
import { landmarks } from './landmarks'
import { lineStartOf } from './lineStart'
import type { Range } from './looks'
import { isInCode } from './noteBlocks'
import { movedWords, type StyledWords, styledWordsOf } from './wordStyles'

/** Where a file stands in the words. */
type FileRange = Range &
  StandingFile & {
    /** Its line has nothing else. */
    isAlone: boolean
    /** Tables draw their cells themselves. */
    isInTable: boolean
  }

/** By the id of their file, as "data:" addresses; null for what can't be drawn. */
export type Pictures = ReadonlyMap<string, string | null>

type Shown = {
  ranges: readonly FileRange[]
  files: ReadonlyMap<string, FileInText>
  pictures: Pictures
  /** Where those begin that the selection covers. */
  selected: readonly number[]
  drawn: DecorationSet
}

export const setFiles = StateEffect.define<readonly FileInText[]>()
export const setPicture = StateEffect.define<{ id: string; data: string | null }>()
/** What couldn't be drawn may have come while the note was off the page. */
export const forgetAbsentPictures = StateEffect.define()

/** Known for the whole note: a picture that is out of sight has its room too, or the page would jump. */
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
      if (effect.is(setFiles)) files = new Map(effect.value.map((file) => [file.id, file]))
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
  const own = ranges.filter(({ isInTable }) => !isInTable)
  return Decoration.set(
    own.map((range) => {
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

/** A key press reads its own line alone. */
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

/** In code, a file is only its address. */
function fencesIn(state: EditorState): number {
  return state.field(landmarks).filter(({ kind }) => kind === 'fence').length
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

/** The file that styled words stand for. */
export function fileOf(words: StyledWords): string | null {
  if (words.style === 'picture') return linkedFileId(words.src)
  return words.style === 'link' ? linkedFileId(words.href) : null
}

export function isFileHere(state: EditorState, id: string): boolean {
  return state.field(shownFiles).files.has(id)
}

/** Those that stand among some words and have come from the app. */
export function picturesIn(state: EditorState, words: string): Pictures {
  const { pictures } = state.field(shownFiles)
  return new Map([...pictures].filter(([id, picture]) => picture !== null && hasFile(words, id)))
}

/**
 * The pictures on screen that the page doesn't have yet. The editor's visible ranges leave out what is
 * drawn as something else, and so would a note that is nothing but a picture.
 */
export function picturesToAskFor({ state, viewport }: EditorView): string[] {
  const { ranges, files, pictures } = state.field(shownFiles)
  return ranges
    .filter((range) => files.get(range.id)?.isPicture && !pictures.has(range.id))
    .filter(({ from, to }) => viewport.from <= to && from <= viewport.to)
    .map(({ id }) => id)
}

/** A picture keeps its line for itself: what is written beside it goes on in another one. */
export function writtenBesidePicture(
  state: EditorState,
  { from, to }: Range,
  text: string,
): TransactionSpec | null {
  const range = from === to ? pictureBeside(state, from) : undefined
  if (!range) return null
  const isBefore = from === range.from
  return {
    changes: { from, insert: isBefore ? `${text}\n` : `\n${text}` },
    selection: { anchor: from + text.length + (isBefore ? 0 : 1) },
    scrollIntoView: true,
  }
}

function typeBesidePicture(view: EditorView, from: number, to: number, text: string): boolean {
  const change = writtenBesidePicture(view.state, { from, to }, text)
  if (change) view.dispatch({ ...change, userEvent: 'input.type' })
  return change !== null
}

/** The first press goes beside the picture above, the next one deletes it. */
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
  return state
    .field(shownFiles)
    .ranges.find(
      ({ isPicture, isAlone, from, to }) => isPicture && isAlone && (at === from || at === to),
    )
}

/** Pictures and other files that stand among the words, drawn as what they are. */
export const filesInText: Extension = [
  shownFiles,
  EditorView.inputHandler.of(typeBesidePicture),
  keymap.of([{ key: 'Backspace', run: goBesidePicture }]),
]
