import { idFrom } from '@fendles/core/ids/recordId'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { recordOf } from '@fendles/core/values/recordOf'

/** Accepts an object or its JSON text. Returns an empty object for anything else. */
export function storedObject(value: unknown): Record<string, unknown> {
  return recordOf(parsedJson(value))
}

export function storedStrings<Id extends string = string>(value: unknown): Id[] {
  const list = parsedJson(value)
  return Array.isArray(list) ? list.filter((id) => typeof id === 'string').map(idFrom<Id>) : []
}
