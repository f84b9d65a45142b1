/** Data exchanged between the app and its share sheet, which also runs while the app is closed. */
export type ShareSheetPort = {
  /** The account in which the share sheet may save. Can contain a secret. */
  account: {
    read(): Promise<string | null>
    write(text: string): Promise<void>
    remove(): Promise<void>
  }
  /**
   * The share sheet never modifies a saved file. If the person adds text to a share or undoes it, the sheet writes a
   * new file.
   */
  readSaved(): Promise<SavedFile[]>
  removeSaved(name: string): void
}

export type SavedFile = { name: string; text: string }
