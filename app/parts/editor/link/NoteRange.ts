import { editText } from '@fendles/core/note-document/editText'
import { protectDeviceText, type TextStretch } from '@fendles/core/text-merge/deviceText'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import * as Y from 'yjs'
import { WRITER } from './origins'

/** Characters written by a range. Yjs numbers the characters of each client. */
type Written = { client: number; from: number; to: number }

type NoteRangeState = { start: unknown; end: unknown; written: Written[] }

export type NoteRangeOptions = {
  from?: NoteRangeState
  newParagraph?: boolean
}

/** Yjs's `assoc`: whether a position stays with the character after it or the one before it. */
const AFTER = 0
const BEFORE = -1

/** A range of a note that the app rewrites repeatedly. Text that people type inside it is kept. */
export class NoteRange {
  readonly #text: Y.Text
  readonly #document: Y.Doc
  readonly #mayWrite: () => boolean
  readonly #newParagraph: boolean
  readonly #written: Written[]
  #start: Y.RelativePosition
  #end: Y.RelativePosition
  #isReleased = false

  constructor(
    document: Y.Doc,
    mayWrite: () => boolean,
    { from, newParagraph = false }: NoteRangeOptions,
  ) {
    this.#document = document
    this.#text = document.getText('body')
    this.#mayWrite = mayWrite
    this.#newParagraph = newParagraph
    this.#written = from?.written.slice() ?? []
    const atEnd = this.#place(this.#text.length, BEFORE)
    this.#start = from ? Y.createRelativePositionFromJSON(from.start) : atEnd
    this.#end = from ? Y.createRelativePositionFromJSON(from.end) : atEnd
  }

  get text(): string {
    return this.#text.toString().slice(...this.#bounds())
  }

  /** Returns false if the note can't be changed now, or after `release`. */
  set(text: string): boolean {
    if (this.#isReleased || !this.#mayWrite()) return false
    const [from, to] = this.#bounds()
    const body = this.#text.toString()
    const old = body.slice(from, to)
    const wanted = this.#newParagraph ? paragraphAfter(body.slice(0, from), text) : text
    if (old === wanted) return true

    const edits = protectDeviceText(diffToEdits(old, wanted), this.#othersText(from, to))
    const clocks = clocksOf(this.#document)
    const placed = edits.map((edit) => ({ ...edit, from: from + edit.from, to: from + edit.to }))
    editText(this.#text, placed, WRITER)
    for (const [client, next] of clocksOf(this.#document)) {
      const clock = clocks.get(client) ?? 0
      if (next > clock) this.#written.push({ client, from: clock, to: next })
    }

    const grown = edits.reduce((sum, edit) => sum + edit.insert.length - edit.to + edit.from, 0)
    const length = to - from + grown
    this.#start = this.#place(from, length > 0 ? AFTER : BEFORE)
    this.#end = this.#place(from + length, BEFORE)
    return true
  }

  remove(): boolean {
    return this.set('')
  }

  release(): void {
    this.#isReleased = true
  }

  state(): NoteRangeState {
    return {
      start: Y.relativePositionToJSON(this.#start),
      end: Y.relativePositionToJSON(this.#end),
      written: this.#written.slice(),
    }
  }

  #place(offset: number, side: number): Y.RelativePosition {
    return Y.createRelativePositionFromTypeIndex(this.#text, offset, side)
  }

  #bounds(): [from: number, to: number] {
    const { length } = this.#text
    const offsetOf = (position: Y.RelativePosition) =>
      Y.createAbsolutePositionFromRelativePosition(position, this.#document)?.index
    const start = offsetOf(this.#start) ?? length
    const end = offsetOf(this.#end) ?? start
    return [Math.min(start, length), Math.min(Math.max(start, end), length)]
  }

  /**
   * Finds the text between `from` and `to` that this range hasn't written. The returned offsets are relative to `from`.
   */
  #othersText(from: number, to: number): TextStretch[] {
    const stretches: TextStretch[] = []
    let offset = 0
    for (let item = this.#text._start; item && offset < to; item = item.right) {
      if (item.deleted || !item.countable) continue
      const start = Math.max(0, from - offset)
      const end = Math.min(item.length, to - offset)
      for (let at = start; at < end; at++) {
        if (this.#hasWritten(item.id.client, item.id.clock + at)) continue
        const position = offset + at - from
        const last = stretches.at(-1)
        if (last?.[1] === position) stretches.splice(-1, 1, [last[0], position + 1])
        else stretches.push([position, position + 1])
      }
      offset += item.length
    }
    return stretches
  }

  #hasWritten(client: number, clock: number): boolean {
    return this.#written.some(
      (part) => part.client === client && part.from <= clock && clock < part.to,
    )
  }
}

/** The number that the next character of each Yjs client will get. */
function clocksOf(document: Y.Doc): Map<number, number> {
  return Y.decodeStateVector(Y.encodeStateVector(document))
}

function paragraphAfter(before: string, text: string): string {
  if (text === '' || before.trim() === '' || before.endsWith('\n\n')) return text
  return (before.endsWith('\n') ? '\n' : '\n\n') + text
}
