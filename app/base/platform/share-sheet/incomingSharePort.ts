import type { PickedSource } from '../files/filePort'

/** Missing parts are empty. */
export type IncomingShare = {
  title: string
  text: string
  url: string
  files: PickedSource[]
}

export type IncomingShares = {
  /** The ids of the shares that no page has taken in yet, oldest first. Phones only keep the latest share. */
  waiting(): Promise<string[]>
  /**
   * Null if no share is waiting. Throws if the share can't be read. Phones only keep the latest
   * share and return it for any `id`.
   */
  read(id: string): Promise<IncomingShare | null>
  remove(id: string): Promise<void>
}
