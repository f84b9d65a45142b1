import type { TypingBackup } from '@fendles/client/database/port'

/** Typed text that isn't in the library file yet. Local storage is written at once, even while the page closes. */
export function localTypingBackup(fileName: string): TypingBackup {
  const prefix = `unsaved-typing:${fileName}:`
  const get = (name: string) => localStorage.getItem(prefix + name) ?? undefined
  const remove = (name: string) => localStorage.removeItem(prefix + name)
  return {
    get,
    set(name, text) {
      try {
        localStorage.setItem(prefix + name, text)
      } catch {
        // The storage is full. An outdated backup could later replace newer text.
        remove(name)
      }
    },
    delete: remove,
    entries: () =>
      Object.keys(localStorage)
        .filter((key) => key.startsWith(prefix))
        .map((key) => key.slice(prefix.length))
        .map((name) => [name, get(name) ?? '']),
  }
}
