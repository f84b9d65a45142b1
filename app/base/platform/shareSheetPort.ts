/** What the app and its share sheet leave for each other: the sheet runs while the app is closed. */
export type ShareSheetPort = {
  /** For whom the sheet may save. The text holds a secret. */
  account: {
    read(): Promise<string | null>
    write(text: string): Promise<void>
    remove(): Promise<void>
  }
  /** The files with what it saved. It never changes one, but adds a new one for each change. */
  readSaved(): Promise<SavedFile[]>
  removeSaved(name: string): void
}

export type SavedFile = { name: string; text: string }
