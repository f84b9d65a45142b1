import type { LibraryDatabase } from '../database/port'
import type { Write } from './runWrite'

/**
 * "unavailable": the device can't keep the library, or another window has it; the status says
 * which. "closed" is for good.
 */
export type Phase = 'unavailable' | 'ready' | 'closed'

/** What a feature needs of the `LibraryClient` to change the library in several steps. */
export type WritableLibrary = {
  readonly phase: Phase
  /** Fails while no library is open. */
  readonly db: LibraryDatabase
  /** The one way in which screens change the library. */
  write<Args extends unknown[], Result>(write: Write<Args, Result>, ...args: Args): Promise<Result>
}
