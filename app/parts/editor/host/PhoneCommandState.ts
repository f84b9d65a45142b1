import type { PhoneMessage } from '@fendles/core/editor-messages/phoneMessages'

/** They set something for as long as their note is open. */
const SETTINGS = new Set([
  'presentation',
  'sections',
  'files',
  'keyboard',
  'decorations',
  'changed-lines',
])

/** What was last set for each open note: the page forgets it whenever it draws the note anew. */
export class PhoneCommandState {
  readonly #notes = new Map<string, Map<string, PhoneMessage>>()

  keep(sessionId: string, command: PhoneMessage): void {
    if (!SETTINGS.has(command.type)) return
    const kept = this.#notes.get(sessionId) ?? new Map<string, PhoneMessage>()
    this.#notes.set(sessionId, kept.set(command.type, command))
  }

  read(sessionId: string): PhoneMessage[] {
    return [...(this.#notes.get(sessionId)?.values() ?? [])]
  }

  remove(sessionId: string): void {
    this.#notes.delete(sessionId)
  }
}
