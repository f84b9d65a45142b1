import type { WritableLibrary } from './writableLibrary'

// Backs up typed text until it is saved as an entry of `client_state`. See `TypingBackup`.

type OpenLibrary = Pick<WritableLibrary, 'phase' | 'db'>

/** Call this on each change. `text` is null if there is nothing to save. */
export function backUpTyping(library: OpenLibrary, name: string, text: string | null): void {
  // Another window may have the library open now. A backup from this one would replace newer text there.
  if (library.phase !== 'ready') return
  const { typingBackup } = library.db
  if (text === null) typingBackup.delete(name)
  else typingBackup.set(name, text)
}

/** Backs up the text while `save` runs. If newer text is typed in the meantime, that backup stays. */
export async function saveWithBackup(
  library: OpenLibrary,
  { name, text }: { name: string; text: string | null },
  save: () => Promise<void>,
): Promise<void> {
  backUpTyping(library, name, text)
  await save()
  if (library.phase === 'ready' && library.db.typingBackup.get(name) === text)
    backUpTyping(library, name, null)
}
