/** Data exchanged between the app and its share sheet, which also runs while the app is closed. */
export type ShareSheetPort = {
  /** The account in which the share sheet may save. Can contain a secret. */
  account: {
    read(): Promise<string | null>
    write(text: string): Promise<void>
    remove(): Promise<void>
  }
  /** Adding text to a share or undoing it writes a new file. Existing files never change. */
  readSaved(): Promise<SavedFile[]>
  removeSaved(name: string): void
}

export type SavedFile = { name: string; text: string }
