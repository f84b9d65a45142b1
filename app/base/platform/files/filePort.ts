export type PickedSource = {
  /** The file's future id, if a note already links to it. */
  id?: string
  /** A temporary address for reading the file. */
  address: string
  name: string | null
  mime: string | null
  byteSize: number | null
  width: number | null
  height: number | null
  durationMs: number | null
  /** The id of the file in the library that was copied. `address` is empty if its content isn't on this device. */
  copyOf?: string
  /** The error, if it is already known that the file can't be read. */
  failure?: unknown
}

export const UNMEASURED = { width: null, height: null, durationMs: null }

/** Each dialog returns an empty list if the person cancels. */
export type FilePicker = {
  /** Whether a file dialog would open now. Browsers only open one right after a tap, and don't report a refusal. */
  mayOpen(): boolean
  pictures(): Promise<PickedSource[]>
  /** Null if the person doesn't allow access to the camera. */
  camera(): Promise<PickedSource[] | null>
  /** Null if `camera` can take videos as well. */
  film: (() => Promise<PickedSource[] | null>) | null
  documents(): Promise<PickedSource[]>
  /**
   * Files the person picked but the app never received, because the system closed the app in the background. Returned
   * only once.
   */
  undelivered(): Promise<PickedSource[]>
}

export type OutgoingFile = { address: string; name: string; mime: string }

export type SharedArchive = {
  uri: string
  filename: string
  /** The title of the share sheet. Only shown on Android. */
  title: string
}

/** False if the person doesn't allow it. */
export type SaveToPhotos = (address: string) => Promise<boolean>
