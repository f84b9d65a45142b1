import { firstIndex } from '../../values/firstIndex'
import type { TextEdit } from '../textEdits'
import type { LineUp, Side, TextRange } from './lineUpShape'

/**
 * Maps offsets between a stored text with carriage returns and the same note as our Markdown writer writes it. In
 * `inner`, each "\r\n" is only "\n", so the offsets after it are lower by one.
 */
export class CrLineUp implements LineUp {
  readonly identical = false
  private readonly crLfOffsets: number[]
  private readonly eol: string

  constructor(
    readonly stored: string,
    private readonly inner: LineUp,
  ) {
    this.crLfOffsets = Array.from(stored.matchAll(/\r\n/g), (match) => match.index)
    const lineFeeds = stored.split('\n').length - 1
    this.eol = this.crLfOffsets.length > lineFeeds - this.crLfOffsets.length ? '\r\n' : '\n'
  }

  get canonical(): string {
    return this.inner.canonical
  }

  toStored(offset: number, side?: Side): number {
    return this.toRaw(this.inner.toStored(offset, side))
  }

  toCanonical(offset: number, side?: Side): number {
    return this.inner.toCanonical(this.fromRaw(offset), side)
  }

  mapFine(edit: TextEdit): TextEdit | null {
    const mapped = this.inner.mapFine(edit)
    return mapped && { ...mapped, from: this.toRaw(mapped.from), to: this.toRaw(mapped.to) }
  }

  widen(edit: TextEdit): TextEdit {
    return this.inner.widen(edit)
  }

  mapEdit(edit: TextEdit): TextEdit {
    const { from, to, insert } = this.widen(edit)
    return {
      from: this.toStored(from, 'start'),
      to: this.toStored(to, 'end'),
      insert: this.finishInsert(insert),
    }
  }

  growBlocks(from: number, to: number, times: number): TextRange {
    return this.inner.growBlocks(from, to, times)
  }

  finishInsert(text: string): string {
    return this.eol === '\n' ? text : text.replaceAll('\n', this.eol)
  }

  private toRaw(offset: number): number {
    return offset + firstIndex(this.crLfOffsets, (pair, index) => pair - index >= offset)
  }

  private fromRaw(offset: number): number {
    return offset - firstIndex(this.crLfOffsets, (pair) => pair >= offset)
  }
}
