import { derivedId } from '../../ids/derivedId'
import type { ThingId } from '../../ids/recordId'
import type { CharId } from './lineChars'

/**
 * The id of a checklist's task follows from the character that the list starts with, so
 * that every device makes the task under the same id.
 */
export function checklistListTaskId(scope: string, char: CharId): ThingId {
  return derivedId(`fendles:checklist-list-task:${scope}:${char.client}:${char.clock}`)
}

export function checklistLineTaskId(scope: string, char: CharId): ThingId {
  return derivedId(`fendles:checklist-line-task:${scope}:${char.client}:${char.clock}`)
}
