import { editText } from '@fendles/core/note-document/editText'
import { keepDeviceText, type TextStretch } from '@fendles/core/text-merge/deviceText'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import * as Y from 'yjs'
import { WRITER } from './origins'

/** Characters that a range wrote, by the number that their writer gave them. */
type Written = { client: number; from: number; to: number }

/** Where a range is and what it wrote, to go on with it later. */
type NoteRangeState = { start: unknown; end: unknown; written: Written[] }

export type NoteRangeOptions = {
  from?: NoteRangeState
  /** The words stand in a paragraph of their own. */
  newParagraph?: boolean
}

/** A position sticks to the character after it, or to the one before. */
const AFTER = 0
const BEFORE = -1

/**
 * A stretch of a note that the app writes again and again (words while they are spoken, say), and
 * in which others may type meanwhile. What they typed stays.
 */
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

  /** False when the note can't be written in now. */
  set(written: string): boolean {
    if (this.#isReleased || !this.#mayWrite()) return false
    const [from, to] = this.#bounds()
    const body = this.#text.toString()
    const old = body.slice(from, to)
    const wanted = this.#newParagraph ? paragraphAfter(body.slice(0, from), written) : written
    if (old === wanted) return true

    const edits = keepDeviceText(diffToEdits(old, wanted), this.#othersText(from, to))
    const clocks = clocksOf(this.#document)
    const placed = edits.map((edit) => ({ ...edit, from: from + edit.from, to: from + edit.to }))
    editText(this.#text, placed, WRITER)
    for (const [client, now] of clocksOf(this.#document)) {
      const clock = clocks.get(client) ?? 0
      if (now > clock) this.#written.push({ client, from: clock, to: now })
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

  /** What in this stretch the range didn't write itself, counted from its start. */
  #othersText(from: number, to: number): TextStretch[] {
    const stretches: TextStretch[] = []
    let offset = 0
    for (let item = this.#text._start; item && offset < to; item = item.right) {
      if (item.deleted || !item.countable) continue
      const start = Math.max(0, from - offset)
      const end = Math.min(item.length, to - offset)
      for (let at = start; at < end; at++) {
        if (this.#isOwn(item.id.client, item.id.clock + at)) continue
        const position = offset + at - from
        const last = stretches.at(-1)
        if (last?.[1] === position) stretches.splice(-1, 1, [last[0], position + 1])
        else stretches.push([position, position + 1])
      }
      offset += item.length
    }
    return stretches
  }

  #isOwn(client: number, clock: number): boolean {
    return this.#written.some((own) => own.client === client && own.from <= clock && clock < own.to)
  }
}

/** The number that each writer's next character gets. */
function clocksOf(document: Y.Doc): Map<number, number> {
  return Y.decodeStateVector(Y.encodeStateVector(document))
}

/** The words behind as many line breaks as a new paragraph still needs. */
function paragraphAfter(before: string, written: string): string {
  if (written === '' || before.trim() === '' || before.endsWith('\n\n')) return written
  return (before.endsWith('\n') ? '\n' : '\n\n') + written
}
