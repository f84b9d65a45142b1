import {
  type Download,
  FileRefusedError,
  type FileStorage,
  type LibraryFiles,
  type Upload,
  type UploadAnswer,
} from '@fendles/client/files/libraryFiles'
import { readCodes } from '../qr-codes/readCodes'
import { writeIntoFile } from './writeIntoFile'

// Files are stored in the browser's private file system, next to the libraries.

const ROOT = 'files'

export const fileStorage: FileStorage = {
  of: filesOf,

  async accounts() {
    const root = await folderAt([ROOT])
    return root ? Array.fromAsync(root.keys()) : []
  },

  async removeAll(account) {
    const root = await folderAt([ROOT])
    await root?.removeEntry(account, { recursive: true }).catch(unlessMissing)
  },
}

function filesOf(account: string): LibraryFiles {
  const addresses = new Map<string, string>()

  async function fileAt(path: string): Promise<File | null> {
    const { folder, name } = split(path)
    const handle = await (await folderAt(folder))?.getFileHandle(name).catch(unlessMissing)
    const file = await handle?.getFile()
    // If a page was closed while copying, an empty file remains.
    return file?.size ? file : null
  }

  const split = (path: string) => {
    const parts = [ROOT, account, ...path.split('/')]
    return { folder: parts.slice(0, -1), name: parts.at(-1) ?? '' }
  }

  /** Called when a file has changed or was deleted, because its cached address still points to the old content. */
  function forgetAddress(path: string): void {
    const address = addresses.get(path)
    if (address) URL.revokeObjectURL(address)
    addresses.delete(path)
  }

  async function addressOf(path: string): Promise<string | null> {
    const cached = addresses.get(path)
    if (cached) return cached
    const file = await fileAt(path)
    if (!file) return null
    const address = URL.createObjectURL(file)
    addresses.set(path, address)
    return address
  }

  async function remove(path: string): Promise<void> {
    forgetAddress(path)
    const { folder, name } = split(path)
    await (await folderAt(folder))?.removeEntry(name).catch(unlessMissing)
  }

  return {
    async copyIn(path, from, request) {
      const bytes = request ? await download(from, request) : await read(from)
      const { folder, name } = split(path)
      const handle = await (await makeFolder(folder)).getFileHandle(name, { create: true })
      try {
        const file = await handle.createWritable()
        if (bytes instanceof ReadableStream) {
          await bytes.pipeTo(file)
        } else {
          // Blobs are copied many times faster than streams.
          await file.write(bytes)
          await file.close()
        }
      } catch (error) {
        await remove(path)
        throw error
      }
      forgetAddress(path)
      return (await handle.getFile()).size
    },

    async write(path, bytes, at) {
      const { folder, name } = split(path)
      if (at === undefined) {
        const handle = await (await makeFolder(folder)).getFileHandle(name, { create: true })
        const file = await handle.createWritable()
        await file.write(bytes)
        await file.close()
      } else {
        await writeIntoFile([...folder, name], bytes, at)
      }
      forgetAddress(path)
    },

    size: async (path) => (await fileAt(path))?.size ?? null,

    async readEnd(path, length) {
      const end = (await fileAt(path))?.slice(-length) ?? new Blob()
      return new Uint8Array(await end.arrayBuffer())
    },

    addressOf,

    async codesIn(path) {
      const address = await addressOf(path)
      return address ? readCodes(address) : []
    },

    remove,

    async list() {
      const found = []
      for await (const inner of folderEntries(await folderAt([ROOT, account]))) {
        if (!(inner instanceof FileSystemDirectoryHandle)) continue
        for await (const handle of folderEntries(inner)) {
          if (!(handle instanceof FileSystemFileHandle)) continue
          const { size, lastModified } = await handle.getFile()
          found.push({
            path: `${inner.name}/${handle.name}`,
            byteSize: size,
            changedAt: lastModified,
          })
        }
      }
      return found
    },

    async upload(path, upload) {
      const file = await fileAt(path)
      if (!file) throw new Error('The file to upload no longer exists.')
      upload.signal.throwIfAborted()
      return put(file, upload)
    },
  }
}

/** Uses XMLHttpRequest because fetch() can't report upload progress. The file is streamed from disk. */
function put(
  file: File,
  { headers, signal, onProgress, ...upload }: Upload,
): Promise<UploadAnswer> {
  const { url, from } = upload.rest ?? { ...upload, from: 0 }
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    request.open('PUT', url)
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
    request.upload.onprogress = ({ loaded }) => onProgress((from + loaded) / file.size)
    request.onload = () => resolve({ status: request.status, body: request.responseText })
    request.onerror = () => reject(new Error('The connection stopped.'))
    request.onabort = request.onerror
    signal.addEventListener('abort', () => request.abort())
    request.send(file.slice(from))
  })
}

async function read(address: string): Promise<Blob> {
  const answer = await fetch(address)
  if (!answer.ok) throw new Error(`The file could not be read: ${answer.status}`)
  return answer.blob()
}

/** Returns a stream, because an archive may not fit into memory. */
async function download(
  url: string,
  { headers, signal, onProgress }: Download,
): Promise<ReadableStream<Uint8Array>> {
  const answer = await fetch(url, { headers, signal })
  if (!answer.ok || !answer.body) throw new FileRefusedError(answer.status)
  let bytes = 0
  const counter = new TransformStream<Uint8Array, Uint8Array>({
    transform(piece, passOn) {
      bytes += piece.length
      onProgress(bytes)
      passOn.enqueue(piece)
    },
  })
  return answer.body.pipeThrough(counter)
}

async function folderAt(names: string[]): Promise<FileSystemDirectoryHandle | null> {
  let folder = await navigator.storage.getDirectory()
  for (const name of names) {
    const inner = await folder.getDirectoryHandle(name).catch(unlessMissing)
    if (!inner) return null
    folder = inner
  }
  return folder
}

async function makeFolder(names: string[]): Promise<FileSystemDirectoryHandle> {
  let folder = await navigator.storage.getDirectory()
  for (const name of names) folder = await folder.getDirectoryHandle(name, { create: true })
  return folder
}

async function* folderEntries(folder: FileSystemDirectoryHandle | null) {
  if (folder) yield* folder.values()
}

function unlessMissing(error: unknown): null {
  if (error instanceof DOMException && error.name === 'NotFoundError') return null
  throw error
}
