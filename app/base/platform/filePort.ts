/** A file that the person chose, as far as the picker knows it. */
export type PickedSource = {
  /** Where its bytes can be read for now. */
  address: string
  name: string | null
  mime: string | null
  byteSize: number | null
  width: number | null
  height: number | null
  durationMs: number | null
}

/** What a picture or video measures, where nobody has looked yet. */
export const UNMEASURED = { width: null, height: null, durationMs: null }

/** Each gives nothing where the person chose nothing. */
export type FilePicker = {
  /** Browsers open their chooser only right after a tap, and tell nobody that they didn't. */
  mayOpen(): boolean
  pictures(): Promise<PickedSource[]>
  /** Takes a new picture or video. Null: the person doesn't let the app. */
  camera(): Promise<PickedSource[] | null>
  /** Null where the camera itself also takes videos. */
  film: (() => Promise<PickedSource[] | null>) | null
  documents(): Promise<PickedSource[]>
  /** What the person had chosen when the phone ended the app behind its picker. It is told once. */
  left(): Promise<PickedSource[]>
}

/** A file on its way out of the app. */
export type OutgoingFile = { address: string; name: string; mime: string }

/** Adds a picture to the phone's photo library. False: the person doesn't let the app. */
export type SaveToPhotos = (address: string) => Promise<boolean>
