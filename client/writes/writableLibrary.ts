import type { LibraryDatabase } from '../database/port'
import type { Write } from './runWrite'

/**
 * "unavailable": the device can't store the library, or another window has it open. `LibraryStatus.storageProblem` says
 * which. "closed": closed for good.
 */
export type Phase = 'unavailable' | 'ready' | 'closed'

/** The parts of `LibraryClient` that a feature needs to change the library. */
export type WritableLibrary = {
  readonly phase: Phase
  /** Throws if no library is open. */
  readonly db: LibraryDatabase
  write<Args extends unknown[], Result>(write: Write<Args, Result>, ...args: Args): Promise<Result>
}
