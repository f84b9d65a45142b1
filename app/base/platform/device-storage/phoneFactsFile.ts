import { isRecord } from '@fendles/core/values/recordOf'

const FILE = 'device-facts.json'
const NEXT = 'device-facts.json.next'

type TextFiles = {
  read(name: string): string | null
  write(name: string, text: string): void
  move(from: string, to: string): void
}

export type PhoneFactsFile = { read(): string | null; write(text: string): void }

/** The file with the phone facts. After an interrupted write, either the old or the new facts can be read. */
export function createPhoneFactsFile(files: TextFiles): PhoneFactsFile {
  return {
    read: () => files.read(FILE) ?? recoverNext(files),
    write(text) {
      files.write(NEXT, text)
      files.move(NEXT, FILE)
    },
  }
}

/** The app may have closed after deleting the old file and before renaming the new one. */
function recoverNext(files: TextFiles): string | null {
  const text = files.read(NEXT)
  if (text === null || parseFacts(text) === null) return null
  try {
    files.move(NEXT, FILE)
  } catch {
    // The facts have been read, and the next read tries the rename again.
  }
  return text
}

export function parseFacts(text: string): Map<string, string> | null {
  try {
    const parsed: unknown = JSON.parse(text)
    if (!isRecord(parsed)) return null
    const entries = Object.entries(parsed)
    return new Map(
      entries.filter((entry): entry is [string, string] => typeof entry[1] === 'string'),
    )
  } catch {
    return null
  }
}
