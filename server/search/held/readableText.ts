import { firstIndex } from '@fendles/core/values/firstIndex'
import { graphemesOf } from './graphemes'
import type { HeldRange } from './heldText'

/** A character's offsets in `draftText`, and its `range` in the final `text`. */
type Grapheme = HeldRange & { range: HeldRange }

/** Applies `finish` to each character of `draftText`, and remembers where each one was. */
export class ReadableText {
  readonly text: string
  readonly graphemes: Grapheme[] = []

  constructor(draftText: string, finish: (grapheme: string) => string) {
    let [draftEnd, end] = [0, 0]
    const finished = graphemesOf(draftText).map((grapheme) => {
      const readable = finish(grapheme)
      const [draftStart, start] = [draftEnd, end]
      draftEnd += grapheme.length
      end += readable.length
      this.graphemes.push({ start: draftStart, end: draftEnd, range: { start, end } })
      return readable
    })
    this.text = finished.join('')
  }

  /** Widens a range of the draft to whole characters and returns the corresponding range of the final text. */
  rangeOf({ start, end }: HeldRange): HeldRange {
    const last = this.#at(end)
    const endsInside = last !== undefined && end > last.start
    return {
      start: this.#at(start)?.range.start ?? this.text.length,
      end: (endsInside ? last.range.end : last?.range.start) ?? this.text.length,
    }
  }

  #at(draftOffset: number): Grapheme | undefined {
    return this.graphemes[firstIndex(this.graphemes, ({ end }) => end > draftOffset)]
  }
}
