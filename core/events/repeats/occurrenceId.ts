import { parse, v5 } from 'uuid'
import { utf8Bytes } from '../../ids/digests'

/** Part of the id format: every id of a date depends on it. */
const NAMESPACE = parse('6f1d4b52-8c3e-4f0a-9a57-3f7e5a1c2b90')
const MEMO_LIMIT = 50_000

const idsByName = new Map<string, string>()

/** The same series and start give the same id on every device, before anything is stored. */
export function occurrenceId(seriesId: string, occurrenceStart: string): string {
  const name = nameOf(seriesId, occurrenceStart)
  const held = idsByName.get(name)
  if (held !== undefined) return held
  if (idsByName.size >= MEMO_LIMIT) idsByName.clear()
  const id = v5(utf8Bytes(name), NAMESPACE)
  idsByName.set(name, id)
  return id
}

/** A stored date keeps its id when its series moves, so another date may need a new one. */
export function occurrenceIdAvoiding(
  seriesId: string,
  occurrenceStart: string,
  takenIds: ReadonlySet<string>,
): string {
  let id = occurrenceId(seriesId, occurrenceStart)
  for (let n = 1; takenIds.has(id); n += 1) {
    id = v5(utf8Bytes(`${nameOf(seriesId, occurrenceStart)}|${n}`), NAMESPACE)
  }
  return id
}

function nameOf(seriesId: string, occurrenceStart: string): string {
  return `${seriesId.toLowerCase()}|${occurrenceStart}`
}
