import * as Y from 'yjs'
import { addToGroup } from '../../values/addToGroup'
import { parseCharKey } from './lineChars'

/** Where a batch of typing changed a document's text. Offsets refer to the current text. */
export type TypedBatch = {
  inserted: { start: number; end: number }[]
  removedAt: number[]
  wasRemoved(key: string): boolean
  /** The offset of a character in the text before the change. */
  offsetBefore(key: string): number | null
}

/** A range of Yjs clocks, which number the characters of each client. `end` is exclusive. */
type ClockRange = { start: number; end: number }
type ClockRanges = Map<number, ClockRange[]>

export function typedBatchIn(documentText: Y.Text, update: Uint8Array): TypedBatch {
  const { structs, ds } = Y.decodeUpdate(update)
  const insertedClocks: ClockRanges = new Map()
  for (const struct of structs) {
    if (!(struct instanceof Y.Item)) continue
    const { client, clock } = struct.id
    addRange(insertedClocks, client, { start: clock, end: clock + struct.length })
  }
  const removedClocks: ClockRanges = new Map()
  for (const [client, deletes] of ds.clients) {
    for (const { clock, len } of deletes) {
      addRange(removedClocks, client, { start: clock, end: clock + len })
    }
  }

  const batch: TypedBatch = {
    inserted: [],
    removedAt: [],
    wasRemoved(key) {
      const id = parseCharKey(key)
      return id !== null && overlaps(removedClocks, id.client, clocksFrom(id.clock, 1)).length > 0
    },
    offsetBefore(key) {
      const id = parseCharKey(key)
      let offset = 0
      for (let item = documentText._start; item && id; item = item.right) {
        const { client, clock } = item.id
        const isIn = client === id.client && id.clock >= clock && id.clock < clock + item.length
        const clocks = clocksFrom(clock, isIn ? id.clock - clock : item.length)
        const inserted = overlaps(insertedClocks, client, clocks)
        const liveOrRemoved = item.deleted ? overlaps(removedClocks, client, clocks) : [clocks]
        const added = inserted.flatMap((range) =>
          liveOrRemoved.flatMap((other) => overlap(range, other)),
        )
        offset += lengthOf(liveOrRemoved) - lengthOf(added)
        if (isIn) return offset
      }
      return null
    },
  }
  if (insertedClocks.size === 0 && removedClocks.size === 0) return batch

  let offset = 0
  for (let item = documentText._start; item; item = item.right) {
    const { client, clock } = item.id
    const clocks = clocksFrom(clock, item.length)
    const inserted = overlaps(insertedClocks, client, clocks)
    const removed = overlaps(removedClocks, client, clocks)
    if (item.deleted) {
      if (inserted.length > 0 || removed.length > 0) batch.removedAt.push(offset)
      continue
    }
    if (!item.countable) continue
    for (const { start, end } of inserted) {
      batch.inserted.push({ start: offset + start - clock, end: offset + end - clock })
    }
    if (removed.length > 0) batch.removedAt.push(offset)
    offset += item.length
  }
  return batch
}

function clocksFrom(clock: number, length: number): ClockRange {
  return { start: clock, end: clock + length }
}

/** Ranges arrive in order. Adjacent ones are joined, so a long paste stays a single range. */
function addRange(ranges: ClockRanges, client: number, range: ClockRange) {
  const last = ranges.get(client)?.at(-1)
  if (last?.end === range.start) last.end = range.end
  else addToGroup(ranges, client, range)
}

function overlaps(ranges: ClockRanges, client: number, clocks: ClockRange): ClockRange[] {
  return (ranges.get(client) ?? []).flatMap((range) => overlap(range, clocks))
}

function overlap(one: ClockRange, other: ClockRange): ClockRange[] {
  const [start, end] = [Math.max(one.start, other.start), Math.min(one.end, other.end)]
  return start < end ? [{ start, end }] : []
}

function lengthOf(ranges: readonly ClockRange[]): number {
  return ranges.reduce((length, { start, end }) => length + end - start, 0)
}
