import { idFrom } from '@fendles/core/ids/recordId'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { recordOf } from '@fendles/core/values/recordOf'

/** A stored object, parsed or not; an empty one for anything else. */
export function storedObject(value: unknown): Record<string, unknown> {
  return recordOf(parsedJson(value))
}

/** A stored list of ids, parsed or not; an empty one for anything else. */
export function storedIds<Id extends string = string>(value: unknown): Id[] {
  const list = parsedJson(value)
  return Array.isArray(list) ? list.filter((id) => typeof id === 'string').map(idFrom<Id>) : []
}
