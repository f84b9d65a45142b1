import { File, Paths } from 'expo-file-system'

/** Synchronous access to small text files in the app's documents folder. */
export const deviceFiles = {
  read(name: string): string | null {
    const file = documentsFile(name)
    return file.exists ? file.textSync() : null
  },

  write(name: string, text: string): void {
    const file = documentsFile(name)
    if (!file.exists) file.create()
    file.writeSync(text)
  },

  /** Renames `from` to `to`. If `to` exists, it is replaced. */
  replace(from: string, to: string): void {
    documentsFile(from).moveSync(documentsFile(to), { overwrite: true })
  },
}

function documentsFile(name: string): File {
  return new File(Paths.document, name)
}
