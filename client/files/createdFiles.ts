import type { LibraryFiles } from './libraryFiles'

const createdPaths = new Set<string>()

/**
 * Remembers which files were created since the app started. `sweepFiles` doesn't delete them,
 * because the library may not refer to them yet.
 */
export function rememberCreatedFiles(files: LibraryFiles): LibraryFiles {
  return {
    ...files,
    copyIn(path, ...source) {
      createdPaths.add(path)
      return files.copyIn(path, ...source)
    },
    write(path, bytes, at) {
      createdPaths.add(path)
      return files.write(path, bytes, at)
    },
  }
}

export const wasCreatedInThisRun = (path: string) => createdPaths.has(path)
