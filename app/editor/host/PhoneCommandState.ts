import type { PhoneMessage } from '@fendles/core/editor-messages/phoneMessages'

/** Names what a command sets, where it sets something for as long as its note is open. */
function settingOf(command: PhoneMessage): string | null {
  if (['presentation', 'sections', 'keyboard'].includes(command.type)) return command.type
  if (command.type === 'decorations') return `${command.type}:${command.kind}`
  return null
}

/** What was last set for each open note: the page forgets it whenever it draws the note anew. */
export class PhoneCommandState {
  readonly #notes = new Map<string, Map<string, PhoneMessage>>()

  keep(sessionId: string, command: PhoneMessage): void {
    const setting = settingOf(command)
    if (setting === null) return
    const kept = this.#notes.get(sessionId) ?? new Map<string, PhoneMessage>()
    this.#notes.set(sessionId, kept.set(setting, command))
  }

  read(sessionId: string): PhoneMessage[] {
    return [...(this.#notes.get(sessionId)?.values() ?? [])]
  }

  remove(sessionId: string): void {
    this.#notes.delete(sessionId)
  }
}
