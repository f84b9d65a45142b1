import type { ChangeSetSummary } from '@fendles/core/wire/librarian'
import { numberWording } from '@fendles/core/wording/count'

export type SourceState = 'ok' | 'pending' | 'failed'

/** How far all could be read that may wait for the person. */
export type WaitingSources = {
  isOffline: boolean
  /** Why library and server aren't in step, in the person's words. */
  syncTrouble: string | null
  /** Whether all of the library is here, and was read. */
  library: SourceState
  changeSets: SourceState
  /** How many changes are in sets that couldn't be read. */
  unreadChanges: number
}

const STILL_CHECKING = 'Still checking for more.'
const MAYBE_MORE = 'There may be more waiting than this.'

/** The line above a list that may lack something; null where it has all. */
export function sourceNotice(sources: WaitingSources): string | null {
  const { isOffline, syncTrouble, library, changeSets, unreadChanges } = sources
  if (isOffline) return `You’re offline. ${MAYBE_MORE}`
  if (syncTrouble !== null) return `${withFullStop(syncTrouble)} ${MAYBE_MORE}`
  if (library === 'failed') return `Couldn’t read your library. ${MAYBE_MORE}`
  if (changeSets === 'failed') return `Couldn’t read the Librarian’s changes. ${MAYBE_MORE}`
  if (unreadChanges === 1) return '1 change from one night couldn’t be read.'
  if (unreadChanges > 1) {
    return `${numberWording(unreadChanges)} changes from one night couldn’t be read.`
  }
  return readState(sources) === 'ok' ? null : STILL_CHECKING
}

/** Whether a list of them is whole, couldn't be read, or has more to come. */
export function readState(sources: WaitingSources): SourceState {
  const { isOffline, syncTrouble, library, changeSets, unreadChanges } = sources
  const states = [library, changeSets]
  const isCutOff = isOffline || syncTrouble !== null || unreadChanges > 0
  if (isCutOff || states.includes('failed')) return 'failed'
  return states.includes('pending') ? 'pending' : 'ok'
}

export type WaitingRow = {
  title: string
  detail: string
  /** Null where there may be more. */
  count: number | null
}

/** What Home says of all that waits; null where it has nothing to say. */
export function waitingRow(waiting: {
  count: number
  changeSets: readonly Pick<ChangeSetSummary, 'source'>[]
  sources: WaitingSources
}): WaitingRow | null {
  const { count, changeSets, sources } = waiting
  const state = readState(sources)
  // It comes once, with its number, and not to say that nothing could be asked.
  if (count === 0 || state === 'pending') return null
  const isFromLibrarian = changeSets.every(({ source }) => source === 'librarian')
  const title = isFromLibrarian ? 'The Librarian has suggestions' : 'Everything waiting'
  const changes = `${numberWording(count)} ${count === 1 ? 'change' : 'changes'} for you to decide`
  if (state === 'ok') return { title, detail: `${changes}.`, count }
  return { title, detail: `${changes}, so far.`, count: null }
}

function withFullStop(text: string): string {
  return text.endsWith('.') ? text : `${text}.`
}
