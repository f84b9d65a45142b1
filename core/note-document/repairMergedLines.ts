import * as Y from 'yjs'
import { BOX_PATTERN, boxLinesOf } from '../tasks/checklists/boxLine'
import { lineCharsOf } from '../tasks/checklists/lineChars'

/** The character right before a checkbox and its list marker, if they aren't at the start of a line. */
const BEFORE_BOX = new RegExp(String.raw`\S(?=[^\S\n]*${BOX_PATTERN}(?:\s|$))`, 'g')

const MARK = /^[xX ☐☑]$/

type SentUpdate = ReturnType<typeof Y.decodeUpdate>
type StateVector = ReadonlyMap<number, number>

/**
 * When one person deletes a line in which another is writing, the other person's words end up in
 * front of the next line's checkbox. Puts these words on a line of their own, because a checkbox
 * only works at the start of a line. If the other person ticked the deleted line, deletes the
 * leftover `x`. Only needed for text from older apps, because newer ones repair such lines themselves.
 *
 * `sent` is the update that a device just sent. `known` is the state vector of the document as that
 * device knew it.
 */
export function repairMergedLines(text: Y.Text, sent: SentUpdate, known: StateVector): void {
  const { isLeftOver, mayHaveLeftOvers } = leftOverIn(text, sent, known)
  // Nearly every update is just a few letters, and reading a long text each time would slow down the server.
  if (!mayHaveLeftOvers()) return
  for (const offset of strayMarks(text, isLeftOver).toReversed()) text.delete(offset, 1)

  const found = [...text.toString().matchAll(BEFORE_BOX)]
  if (found.length === 0) return
  const chars = lineCharsOf(text)
  for (const { index } of found.toReversed()) {
    const id = chars.idAt(index)
    if (id && isLeftOver(id)) text.insert(index + 1, '\n')
  }
}

/** Finds marks such as `x` whose checkboxes are gone. */
function strayMarks(text: Y.Text, isLeftOver: (id: Id) => boolean): number[] {
  const offsets: number[] = []
  let offset = 0
  for (let item = text._start; item; item = item.right) {
    if (item.deleted || !item.countable) continue
    const isAlone = item.length === 1 && item.left?.deleted
    const isMark = item.content instanceof Y.ContentString && MARK.test(item.content.str)
    if (isAlone && isMark && isLeftOver(item.id)) offsets.push(offset)
    offset += item.length
  }
  if (offsets.length === 0) return offsets
  const boxes = new Set(boxLinesOf(text.toString()).map(({ boxAt }) => boxAt))
  return offsets.filter((at) => !boxes.has(at))
}

type Id = { client: number; clock: number }

/** Finds characters that one person wrote right in front of text that another was deleting at the same time. */
function leftOverIn(text: Y.Text, { structs, ds }: SentUpdate, known: StateVector) {
  const isSent = ({ client, clock }: Id) =>
    structs.some(({ id, length }) => id.client === client && isWithin(clock, id.clock, length))
  const isDeletedBySender = ({ client, clock }: Id) =>
    (ds.clients.get(client) ?? []).some((gone) => isWithin(clock, gone.clock, gone.len))

  const isLeftOver = (id: Id): boolean => {
    if (!text.doc) return false
    const { store } = text.doc
    const item = Y.getItem(store, Y.createID(id.client, id.clock))
    if (!(item instanceof Y.Item) || item.lastId.clock !== id.clock) return false
    if (!item.right?.deleted) return false
    // The sender deleted the text after this character without having seen the character.
    const isUnseen = id.clock >= (known.get(id.client) ?? 0)
    if (!isSent(id)) return isUnseen && isDeletedBySender(item.right.id)
    // The sender wrote the character right in front of text that others had deleted.
    const next = item.rightOrigin
    return next !== null && Y.getItem(store, next).deleted && !isDeletedBySender(next)
  }

  /** If the update deletes nothing, it's enough to check the characters that it adds. */
  const mayHaveLeftOvers = (): boolean =>
    ds.clients.size > 0 ||
    structs.some(({ id, length }) =>
      itemsWithin(text, id, length).some((item) => isLeftOver(item.lastId)),
    )

  return { isLeftOver, mayHaveLeftOvers }
}

/** The items that now hold a range of characters. An item is split when others write inside it. */
function itemsWithin({ doc }: Y.Text, { client, clock }: Id, length: number): Y.Item[] {
  const items: Y.Item[] = []
  for (let at = clock; doc && at < clock + length; ) {
    const item = Y.getItem(doc.store, Y.createID(client, at))
    if (item instanceof Y.Item) items.push(item)
    at = item.id.clock + item.length
  }
  return items
}

function isWithin(clock: number, start: number, length: number): boolean {
  return clock >= start && clock < start + length
}
