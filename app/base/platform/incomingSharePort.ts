import type { PickedSource } from './filePort'

/** What another app handed over by the share sheet. Parts that it left out are empty. */
export type IncomingShare = {
  title: string
  text: string
  url: string
  files: PickedSource[]
}

/** Shares wait here until the app has taken them in. */
export type IncomingShares = {
  /** Null when nothing waits. `id` tells shares apart where several can wait. Fails when it can't be read. */
  read(id: string): Promise<IncomingShare | null>
  /** Forgets it, with its files. */
  remove(id: string): Promise<void>
}
