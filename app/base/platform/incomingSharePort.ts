import type { PickedSource } from './filePort'

/** Content that another app passed on through the share sheet. Missing parts are empty. */
export type IncomingShare = {
  title: string
  text: string
  url: string
  files: PickedSource[]
}

/** Shares that the app hasn't processed yet. */
export type IncomingShares = {
  /** Null if there is none. `id` distinguishes several waiting shares. Throws if the share can't be read. */
  read(id: string): Promise<IncomingShare | null>
  /** Deletes a share and its files. */
  remove(id: string): Promise<void>
}
