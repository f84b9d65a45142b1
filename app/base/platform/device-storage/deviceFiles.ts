import { File, Paths } from 'expo-file-system'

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

  move(from: string, to: string): void {
    documentsFile(from).moveSync(documentsFile(to), { overwrite: true })
  },
}

function documentsFile(name: string): File {
  return new File(Paths.document, name)
}
