import type { LibraryFiles } from './libraryFiles'

const made = new Set<string>()

/** Remembers what this run of the app makes: the library may not name it yet. */
export function noticeMadeFiles(files: LibraryFiles): LibraryFiles {
  return {
    ...files,
    copyIn(path, ...source) {
      made.add(path)
      return files.copyIn(path, ...source)
    },
    write(path, bytes, at) {
      made.add(path)
      return files.write(path, bytes, at)
    },
  }
}

export const isMadeHere = (path: string) => made.has(path)
