import { boxLinesOf } from '@fendles/core/tasks/checklists/boxLine'
import * as Y from 'yjs'

type DecodedUpdate = ReturnType<typeof Y.decodeUpdate>
type Struct = DecodedUpdate['structs'][number]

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

/**
 * Returns typed text that the document lacks, because it follows text by others that was removed from this device when
 * the access ended or the note was erased. Its place in the note is unknown.
 */
export function textWithoutPlace({ store }: Y.Doc, typed: readonly DecodedUpdate[]): string {
  const deleted = Y.mergeDeleteSets(typed.map(({ ds }) => ds))
  const letters: { id: Y.ID; text: string }[] = []
  for (const item of typed.flatMap(({ structs }) => structs)) {
    const { client, clock } = item.id
    if (!(item instanceof Y.Item) || !(item.content instanceof Y.ContentString)) continue
    if (clock < Y.getState(store, client)) continue
    const added = item.content.str.split('').map((letter, index) => {
      const id = Y.createID(client, clock + index)
      return { id, text: Y.isDeleted(deleted, id) ? '' : letter }
    })
    const before = letters.findLastIndex(({ id }) => Y.compareIDs(id, item.origin))
    if (before >= 0) letters.splice(before + 1, 0, ...added)
    else letters.push({ id: item.id, text: '\n\n' }, ...added)
  }
  return letters
    .map(({ text }) => text)
    .join('')
    .trim()
}
