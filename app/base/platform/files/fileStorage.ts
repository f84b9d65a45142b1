import type { FileStorage } from '@fendles/client/files/libraryFiles'
import { randomUUID } from 'expo-crypto'
import { Directory, File, FileMode, Paths, UploadType } from 'expo-file-system'
import { Image } from 'expo-image'
import { readCodes } from '../qr-codes/readCodes'
import { copyFileFrom } from './copyFileFrom'

const ROOT = new Directory(Paths.document, 'files')

const COPY_PIECE_BYTES = 1024 ** 2

/** The system can only upload whole files. */
async function copyRest(file: File, from: number): Promise<File> {
  const copy = new File(Paths.cache, `${randomUUID()}.part`)
  copy.create()
  const [source, target] = [file.open(FileMode.ReadOnly), copy.open(FileMode.Truncate)]
  try {
    source.offset = from
    while (true) {
      const bytes = await source.readBytes(COPY_PIECE_BYTES)
      if (bytes.length === 0) return copy
      await target.writeBytes(bytes)
    }
  } catch (error) {
    copy.delete()
    throw error
  } finally {
    source.close()
    target.close()
  }
}

export const fileStorage: FileStorage = {
  of(account) {
    const folder = new Directory(ROOT, account)
    const fileAt = (path: string) => new File(folder, path)

    function prepareFile(path: string): File {
      const file = fileAt(path)
      file.parentDirectory.create({ intermediates: true, idempotent: true })
      return file
    }

    return {
      async copyIn(path, from, request) {
        const file = prepareFile(path)
        // In the cache folder, where the system eventually deletes what a crash leaves behind.
        const part = new File(Paths.cache, `${randomUUID()}.part`)
        try {
          await copyFileFrom(from, part, request)
          part.moveSync(file, { overwrite: true })
        } catch (error) {
          if (part.exists) part.delete()
          throw error
        }
        return fileAt(path).size
      },

      async write(path, bytes, at) {
        const file = prepareFile(path)
        if (!file.exists) file.create()
        const handle = file.open(at === undefined ? FileMode.Truncate : FileMode.ReadWrite)
        try {
          if (at !== undefined) handle.offset = at
          await handle.writeBytes(bytes)
        } finally {
          handle.close()
        }
      },

      async size(path) {
        const file = fileAt(path)
        return file.exists ? file.size : null
      },

      async readEnd(path, length) {
        const handle = fileAt(path).open(FileMode.ReadOnly)
        try {
          handle.offset = Math.max(0, (handle.size ?? 0) - length)
          return await handle.readBytes(length)
        } finally {
          handle.close()
        }
      },

      async addressOf(path) {
        const file = fileAt(path)
        return file.exists ? file.uri : null
      },

      codesIn: (path) => readCodes(fileAt(path).uri),

      async remove(path) {
        const file = fileAt(path)
        if (file.exists) file.delete()
      },

      async list() {
        const folders = folder.exists ? folder.list() : []
        return folders
          .flatMap((inner) => (inner instanceof Directory ? inner.list() : []))
          .filter((entry) => entry instanceof File)
          .map((file) => ({
            path: `${file.parentDirectory.name}/${file.name}`,
            byteSize: file.size,
            changedAt: file.modificationTime ?? 0,
          }))
      },

      async upload(path, { headers, signal, onProgress, rest, ...whole }) {
        const file = fileAt(path)
        // If there is no space for a copy of the rest, the whole file is sent again.
        const copy = rest && (await copyRest(file, rest.from).catch(() => undefined))
        const { url, from } = rest && copy ? rest : { ...whole, from: 0 }
        try {
          return await (copy ?? file).upload(url, {
            httpMethod: 'PUT',
            uploadType: UploadType.BINARY_CONTENT,
            headers,
            signal,
            sessionType: 'background',
            onProgress: ({ bytesSent, totalBytes }) =>
              totalBytes > 0 && onProgress((from + bytesSent) / (from + totalBytes)),
          })
        } finally {
          copy?.delete()
        }
      },
    }
  },

  async accounts() {
    return ROOT.exists ? ROOT.list().map(({ name }) => name) : []
  },

  async removeAll(account) {
    const folder = new Directory(ROOT, account)
    if (folder.exists) folder.delete()
    // Contains copies of pictures that were shown.
    await Image.clearDiskCache()
  },
}
