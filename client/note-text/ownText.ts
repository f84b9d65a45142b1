import { boxLinesOf } from '@fendles/core/tasks/checklists/boxLine'
import type * as Y from 'yjs'

type Struct = ReturnType<typeof Y.decodeUpdate>['structs'][number]

/**
 * Returns the text of `typed`, as far as it is still in the document. Passages with other text between them become
 * separate paragraphs.
 */
export function textOfStructs(text: Y.Text, typed: readonly Struct[]): string {
  const fullText = text.toString()
  const isIncluded = new Uint8Array(fullText.length)
  let offset = 0
  for (let item = text._start; item; item = item.right) {
    if (item.deleted || !item.countable) continue
    const { client, clock } = item.id
    for (const { id, length } of typed) {
      if (id.client !== client) continue
      const from = Math.max(clock, id.clock)
      const to = Math.min(clock + item.length, id.clock + length)
      if (from < to) isIncluded.fill(1, offset + from - clock, offset + to - clock)
    }
    offset += item.length
  }
  // Include the whole line of a checkbox, because the box alone would be meaningless.
  for (const { boxAt, lineStart, lineEnd } of boxLinesOf(fullText)) {
    if (isIncluded[boxAt]) isIncluded.fill(1, lineStart, lineEnd)
  }

  const paragraphs: string[] = []
  for (let start = isIncluded.indexOf(1); start >= 0; ) {
    const next = isIncluded.indexOf(0, start)
    const end = next < 0 ? isIncluded.length : next
    paragraphs.push(fullText.slice(start, end).trim())
    start = next < 0 ? -1 : isIncluded.indexOf(1, end)
  }
  return paragraphs.filter((paragraph) => paragraph !== '').join('\n\n')
}
