import type { PickedSource } from './filePort'

/** Missing parts are empty. */
export type IncomingShare = {
  title: string
  text: string
  url: string
  files: PickedSource[]
}

export type IncomingShares = {
  /**
   * Null if there is none. Throws if the share can't be read. In browsers, several shares can be waiting, each with its
   * own `id`.
   */
  read(id: string): Promise<IncomingShare | null>
  remove(id: string): Promise<void>
}
