/** Data exchanged between the app and its share sheet, which also runs while the app is closed. */
export type ShareSheetPort = {
  /** The account in which the share sheet may save. Can contain a secret. */
  account: {
    read(): Promise<string | null>
    write(text: string): Promise<void>
    remove(): Promise<void>
  }
  /** Returns the saved shares. Each change to a share, such as undoing it, adds a file. */
  readSaved(): Promise<SavedFile[]>
  removeSaved(name: string): void
}

export type SavedFile = { name: string; text: string }
