import type { ChangeSetSummary } from '@fendles/core/wire/librarian'
import { numberWording } from '@fendles/core/wording/count'

export type SourceState = 'ok' | 'pending' | 'failed'

export type WaitingSources = {
  isOffline: boolean
  syncTrouble: string | null
  /** Whether the whole library is on this device and has been read. */
  library: SourceState
  changeSets: SourceState
  /** How many changes are in change sets that couldn't be read. The notice says "one night" even if there are several. */
  unreadableChanges: number
}

const STILL_CHECKING = 'Still checking for more.'
const MAYBE_MORE = 'There may be more waiting than this.'

/** Null if the list of suggestions is complete. */
export function sourceNotice(sources: WaitingSources): string | null {
  const { isOffline, syncTrouble, library, changeSets, unreadableChanges } = sources
  if (isOffline) return `You’re offline. ${MAYBE_MORE}`
  if (syncTrouble !== null) return `${withFullStop(syncTrouble)} ${MAYBE_MORE}`
  if (library === 'failed') return `Couldn’t read your library. ${MAYBE_MORE}`
  if (changeSets === 'failed') return `Couldn’t read the Librarian’s changes. ${MAYBE_MORE}`
  if (unreadableChanges === 1) return '1 change from one night couldn’t be read.'
  if (unreadableChanges > 1) {
    return `${numberWording(unreadableChanges)} changes from one night couldn’t be read.`
  }
  return readState(sources) === 'ok' ? null : STILL_CHECKING
}

export function readState(sources: WaitingSources): SourceState {
  const { isOffline, syncTrouble, library, changeSets, unreadableChanges } = sources
  const states = [library, changeSets]
  const isCutOff = isOffline || syncTrouble !== null || unreadableChanges > 0
  if (isCutOff || states.includes('failed')) return 'failed'
  return states.includes('pending') ? 'pending' : 'ok'
}

export type WaitingRow = {
  title: string
  detail: string
  /** Null if no number should be shown, for example because there may be more changes. */
  count: number | null
}

/** The row on Home about open suggestions. */
export function waitingRow(waiting: {
  count: number
  changeSets: readonly Pick<ChangeSetSummary, 'source'>[]
  sources: WaitingSources
}): WaitingRow | null {
  const { count, changeSets, sources } = waiting
  const state = readState(sources)
  // The row waits until everything has loaded or something has failed, so that its number doesn't change. Without
  // suggestions, there is no row, even if something couldn't be loaded.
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
