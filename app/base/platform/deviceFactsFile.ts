import { isRecord } from '@fendles/core/values/recordOf'

const FILE = 'device-facts.json'
const NEXT = 'device-facts.json.next'

/** Text files in one folder; `read` gives null for one that isn't there. */
type TextFiles = {
  read(name: string): string | null
  write(name: string, text: string): void
  replace(from: string, to: string): void
}

export type DeviceFactsFile = { read(): string | null; write(text: string): void }

/** The file of the device facts. A write that is interrupted leaves the last whole text readable. */
export function createDeviceFactsFile(files: TextFiles): DeviceFactsFile {
  return {
    read: () => files.read(FILE) ?? recoverNext(files),
    write(text) {
      files.write(NEXT, text)
      files.replace(NEXT, FILE)
    },
  }
}

/** The app may have stopped between removing the old file and moving the new one into its place. */
function recoverNext(files: TextFiles): string | null {
  const text = files.read(NEXT)
  if (text === null || parseFacts(text) === null) return null
  try {
    files.replace(NEXT, FILE)
  } catch {
    // The text is whole where it lies, and the next write moves it.
  }
  return text
}

/** The facts in a text, or null when it holds no JSON object. */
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
