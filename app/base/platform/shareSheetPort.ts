/** Data exchanged between the app and its share sheet, which runs while the app is closed. */
export type ShareSheetPort = {
  /** The account in which the share sheet may save. Contains a secret. */
  account: {
    read(): Promise<string | null>
    write(text: string): Promise<void>
    remove(): Promise<void>
  }
  /** The share sheet never modifies a file, but adds a new one for each change. */
  readSaved(): Promise<SavedFile[]>
  removeSaved(name: string): void
}

export type SavedFile = { name: string; text: string }
