import {
  type EditorState,
  type Extension,
  StateEffect,
  StateField,
  type Transaction,
  type TransactionSpec,
} from '@codemirror/state'
import { Decoration, type DecorationSet, EditorView, keymap } from '@codemirror/view'
import type { FileInWords } from '@fendles/core/editor-messages/phoneMessages'
import { FILE_LINK, hasFile, linkedFileId } from '@fendles/core/files/fileLinks'
import { plainWords } from '@fendles/core/note-text/plainText'
import { FileWidget, type StandingFile } from './fileWidget'
import { landmarks } from './landmarks'
import { lineStartOf } from './lineStart'
import type { Range } from './looks'
import { isInCode } from './noteBlocks'
import { movedWords, type StyledWords, styledWordsOf } from './wordStyles'

/** Where a file stands in the words. */
type FilePlace = Range &
  StandingFile & {
    /** Its line has nothing else. */
    isAlone: boolean
    /** Tables draw their cells themselves. */
    isInTable: boolean
  }

/** By the id of their file, as "data:" addresses; null for what can't be drawn. */
export type Pictures = ReadonlyMap<string, string | null>

type Shown = {
  places: readonly FilePlace[]
  files: ReadonlyMap<string, FileInWords>
  pictures: Pictures
  /** Where those begin that the selection covers. */
  selected: readonly number[]
  drawn: DecorationSet
}

export const setFiles = StateEffect.define<readonly FileInWords[]>()
export const setPicture = StateEffect.define<{ id: string; data: string | null }>()

/** Known for the whole note: a picture that is out of sight has its room too, or the page would jump. */
const shownFiles = StateField.define<Shown>({
  create(state) {
    const places = placesIn(state, { from: 0, to: state.doc.length })
    const nothing = { places, files: new Map(), pictures: new Map(), selected: [] }
    return { ...nothing, drawn: draw(nothing) }
  },
  update(shown, transaction) {
    let { places, files, pictures, selected } = shown
    if (transaction.docChanged) places = movedPlaces(places, transaction)
    for (const effect of transaction.effects) {
      if (effect.is(setFiles)) files = new Map(effect.value.map((file) => [file.id, file]))
      if (effect.is(setPicture)) {
        pictures = new Map(pictures).set(effect.value.id, effect.value.data)
      }
    }
    const covered = startsIn(places, transaction.newSelection.main)
    if (covered.join() !== selected.join()) selected = covered
    const next = { places, files, pictures, selected }
    const isSame =
      places === shown.places &&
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

function startsIn(places: readonly FilePlace[], selection: Range): number[] {
  return places
    .filter(({ from, to }) => selection.from <= from && to <= selection.to)
    .map(({ from }) => from)
}

function draw({ places, files, pictures, selected }: Omit<Shown, 'drawn'>): DecorationSet {
  const own = places.filter(({ isInTable }) => !isInTable)
  return Decoration.set(
    own.map((place) => {
      const { id, from } = place
      const widget = new FileWidget(place, {
        file: files.get(id),
        picture: pictures.get(id),
        isSelected: selected.includes(from),
      })
      return Decoration.replace({ widget }).range(place.from, place.to)
    }),
  )
}

/** A key press reads its own line alone. */
function movedPlaces(places: readonly FilePlace[], transaction: Transaction) {
  const { changes, startState, state } = transaction
  if (fencesIn(startState) !== fencesIn(state)) {
    return placesIn(state, { from: 0, to: state.doc.length })
  }
  let kept = places
  const added: FilePlace[] = []
  changes.iterChangedRanges((fromA, toA, fromB, toB) => {
    const first = startState.doc.lineAt(fromA).from
    const last = startState.doc.lineAt(toA).to
    kept = kept.filter(({ from }) => from < first || from > last)
    added.push(...placesIn(state, { from: fromB, to: toB }))
  })
  if (kept.length === 0 && added.length === 0) return places.length === 0 ? places : kept
  const moved = kept.map((place) => ({
    ...place,
    from: changes.mapPos(place.from, 1),
    to: changes.mapPos(place.to, -1),
  }))
  const all = [...moved, ...added].sort((a, b) => a.from - b.from)
  return all.filter(({ from }, index) => from !== all[index - 1]?.from)
}

/** In code, a file is only its address. */
function fencesIn(state: EditorState): number {
  return state.field(landmarks).filter(({ kind }) => kind === 'fence').length
}

function placesIn(state: EditorState, { from, to }: Range): FilePlace[] {
  const { doc } = state
  const places: FilePlace[] = []
  const first = doc.lineAt(from)
  let at = first.from
  for (const text of doc.iterLines(first.number, doc.lineAt(to).number + 1)) {
    if (text.includes(FILE_LINK) && !isInCode(state, at)) places.push(...placesInLine(text, at))
    at += text.length + 1
  }
  return places
}

function placesInLine(text: string, start: number): FilePlace[] {
  const { length } = lineStartOf(text)
  const isInTable = text.trimStart().startsWith('|')
  return styledWordsOf(text.slice(length)).flatMap((words) => {
    const id = fileOf(words)
    if (id === null) return []
    const { from, to, wordsFrom, wordsTo } = movedWords(words, length)
    const isPicture = words.style === 'picture'
    const caption = isPicture ? words.alt : plainWords(text.slice(wordsFrom, wordsTo))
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
  const { places, files, pictures } = state.field(shownFiles)
  return places
    .filter((place) => files.get(place.id)?.isPicture && !pictures.has(place.id))
    .filter(({ from, to }) => viewport.from <= to && from <= viewport.to)
    .map(({ id }) => id)
}

/** A picture keeps its line for itself: what is written beside it goes on in another one. */
export function writtenBesidePicture(
  state: EditorState,
  { from, to }: Range,
  text: string,
): TransactionSpec | null {
  const place = from === to ? pictureBeside(state, from) : undefined
  if (!place) return null
  const isBefore = from === place.from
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

function pictureBeside(state: EditorState, at: number): FilePlace | undefined {
  return state
    .field(shownFiles)
    .places.find(
      ({ isPicture, isAlone, from, to }) => isPicture && isAlone && (at === from || at === to),
    )
}

/** Pictures and other files that stand among the words, drawn as what they are. */
export const filesInWords: Extension = [
  shownFiles,
  EditorView.inputHandler.of(typeBesidePicture),
  keymap.of([{ key: 'Backspace', run: goBesidePicture }]),
]
