import { bytesToHex, sha1, utf8Bytes } from '../../ids/digests'
import type { CharId } from './lineChars'

const MEMO_LIMIT = 200_000
const idsByName = new Map<string, string>()

/**
 * The id of a checklist's task follows from the character that the list starts with, so
 * that every device makes the task under the same id.
 */
export function checklistListTaskId(scope: string, char: CharId): string {
  return idFromHash(`fendles:checklist-list-task:${scope}:${char.client}:${char.clock}`)
}

export function checklistLineTaskId(scope: string, char: CharId): string {
  return idFromHash(`fendles:checklist-line-task:${scope}:${char.client}:${char.clock}`)
}

function idFromHash(name: string): string {
  const known = idsByName.get(name)
  if (known) return known
  const hex = bytesToHex(sha1(utf8Bytes(name)))
  const variant = ((Number.parseInt(hex.charAt(16), 16) & 3) | 8).toString(16)
  const id = [
    hex.slice(0, 8),
    hex.slice(8, 12),
    `5${hex.slice(13, 16)}`,
    variant + hex.slice(17, 20),
    hex.slice(20, 32),
  ].join('-')
  if (idsByName.size >= MEMO_LIMIT) idsByName.clear()
  idsByName.set(name, id)
  return id
}
