import type { PhoneMessage } from '@fendles/core/editor-messages/phoneMessages'

/** Messages whose effect lasts as long as the note is open. */
const SETTINGS = new Set([
  'presentation',
  'sections',
  'files',
  'keyboard',
  'decorations',
  'changed-lines',
  'date-line',
])

/** Keeps each open note's settings, to send them whenever the editor page shows that note. */
export class OpenNoteSettings {
  readonly #notes = new Map<string, Map<string, PhoneMessage>>()

  save(sessionId: string, message: PhoneMessage): void {
    if (!SETTINGS.has(message.type)) return
    const ofNote = this.#notes.get(sessionId) ?? new Map<string, PhoneMessage>()
    this.#notes.set(sessionId, ofNote.set(message.type, message))
  }

  read(sessionId: string): PhoneMessage[] {
    return [...(this.#notes.get(sessionId)?.values() ?? [])]
  }

  remove(sessionId: string): void {
    this.#notes.delete(sessionId)
  }
}
