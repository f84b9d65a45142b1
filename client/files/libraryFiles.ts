/** An account's files on this device. Paths are relative to the account's folder, as in `core/files/filePaths`. */
export type LibraryFiles = {
  /**
   * Copies a file from this device or the server, and returns its size. Never leaves a partial file. `request` is for
   * URLs that need headers.
   */
  copyIn(path: string, from: string, request?: Download): Promise<number>
  /** Creates or replaces the file. With `at`, writes the bytes at that offset and keeps the rest of the file. */
  write(path: string, bytes: Uint8Array<ArrayBuffer>, at?: number): Promise<void>
  /** The size in bytes; null if the file isn't on this device. */
  size(path: string): Promise<number | null>
  readEnd(path: string, length: number): Promise<Uint8Array>
  /** The file's URL on this device; null if the file isn't here. */
  addressOf(path: string): Promise<string | null>
  /** The contents of the QR codes in a picture. This may take seconds. */
  codesIn(path: string): Promise<string[]>
  remove(path: string): Promise<void>
  list(): Promise<StoredFile[]>
  /** Uploads the file without loading all of it into memory. Also resolves if the server refuses the file. */
  upload(path: string, upload: Upload): Promise<UploadAnswer>
}

type StoredFile = {
  path: string
  byteSize: number
  /** In milliseconds since 1970. */
  changedAt: number
}

export type Upload = {
  url: string
  /** Set after an interrupted upload. This address accepts only the bytes after `from`. */
  rest?: { url: string; from: number }
  headers: Record<string, string>
  signal: AbortSignal
  /** The part of the whole file that has been sent, from 0 to 1. */
  onProgress(part: number): void
}

export type Download = Pick<Upload, 'headers' | 'signal'> & {
  onProgress(bytes: number): void
}

/** The server responded with something other than the file. */
export class FileRefusedError extends Error {
  override name = 'FileRefusedError'

  constructor(readonly status: number) {
    super(`The file could not be read: ${status}`)
  }
}

export type UploadAnswer = { status: number; body: string }

/** The files of all accounts on this device. Accounts are named by their `accountSlug`. */
export type FileStorage = {
  of(account: string): LibraryFiles
  accounts(): Promise<string[]>
  removeAll(account: string): Promise<void>
}
