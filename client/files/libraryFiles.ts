/**
 * An account's own files on a device: what waits for the server, sounds, and what is kept to open
 * offline. Paths are relative to the account's folder, as `core/files/filePaths` gives them.
 */
export type LibraryFiles = {
  /**
   * Copies a file from a picker, another app or the server. Gives its size; half a file never stays.
   * `request` is for an address that answers nobody without headers.
   */
  copyIn(path: string, from: string, request?: Download): Promise<number>
  /** Makes the file, or with `at` writes over what is there from that byte on. */
  write(path: string, bytes: Uint8Array<ArrayBuffer>, at?: number): Promise<void>
  /** Null for a file that isn't here. */
  size(path: string): Promise<number | null>
  /** The last bytes of a file that is here, however long it is. */
  readEnd(path: string, length: number): Promise<Uint8Array>
  /** Where to show, play or read the file; null when it isn't here. */
  addressOf(path: string): Promise<string | null>
  /** The texts of the QR codes in a picture. It may take seconds. */
  codesIn(path: string): Promise<string[]>
  remove(path: string): Promise<void>
  list(): Promise<StoredFile[]>
  /** Sends the bytes without ever holding all of them in memory. Fails when no answer comes. */
  upload(path: string, upload: Upload): Promise<UploadAnswer>
}

export type StoredFile = {
  path: string
  byteSize: number
  /** In milliseconds since 1970. */
  changedAt: number
}

export type Upload = {
  url: string
  headers: Record<string, string>
  signal: AbortSignal
  /** How much of it has left, from 0 to 1. */
  onProgress(part: number): void
}

export type Download = Pick<Upload, 'headers' | 'signal'> & {
  /** How many bytes have come. */
  onProgress(bytes: number): void
}

/** The server answered with something else than the file. */
export class FileRefusedError extends Error {
  override name = 'FileRefusedError'

  constructor(readonly status: number) {
    super(`The file could not be read: ${status}`)
  }
}

export type UploadAnswer = { status: number; body: string }

/** The files of all accounts on a device. An account is named by its `accountSlug`. */
export type FileStorage = {
  of(account: string): LibraryFiles
  accounts(): Promise<string[]>
  removeAll(account: string): Promise<void>
}
