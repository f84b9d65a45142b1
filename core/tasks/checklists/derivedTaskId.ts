import { derivedId } from '../../ids/derivedId'
import type { ThingId } from '../../ids/recordId'
import type { CharId } from './lineChars'

/**
 * The id of the task for a whole checklist. It is derived from a character at the start of the
 * checklist, whose `CharId` is the same on all devices, so that they all create the same task.
 * `scope` contains the note's id.
 */
export function checklistListTaskId(scope: string, char: CharId): ThingId {
  return derivedId(`fendles:checklist-list-task:${scope}:${char.client}:${char.clock}`)
}

export function checklistLineTaskId(scope: string, char: CharId): ThingId {
  return derivedId(`fendles:checklist-line-task:${scope}:${char.client}:${char.clock}`)
}
