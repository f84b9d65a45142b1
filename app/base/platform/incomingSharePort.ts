import type { PickedSource } from './filePort'

/** Missing parts are empty. */
export type IncomingShare = {
  title: string
  text: string
  url: string
  files: PickedSource[]
}

export type IncomingShares = {
  /** Null if there is none. `id` distinguishes several waiting shares. Throws if the share can't be read. */
  read(id: string): Promise<IncomingShare | null>
  remove(id: string): Promise<void>
}
