import type { LibraryStatus } from '@fendles/client/library/statusStore'
import type { NotTakenChange } from '@fendles/client/reads/notTakenChanges'
import { lastSyncedLine } from '../../base/library/lastSynced'
import { deriveSyncStatus, type SyncStatus } from '../../base/library/syncStatus'
import { type NotTakenRow, notTakenRow, withoutRecipeChanges } from './notTaken'

export type SyncScreenState = {
  /** When the library was last synced. Null while the first download is running and shows its progress. */
  freshness: string | null
  status: SyncStatus
  /** Null once the first download is complete, unless a later one is large or the server has lost a part of the library. */
  download: { title: string; line: string; progress: number | null } | null
  waiting: number
  nothingWaiting: { headline: string; line: string | null } | null
  notTaken: { label: string; rows: NotTakenRow[]; dismissable: string[] } | null
}

type Input = {
  library: LibraryStatus
  refused: NotTakenChange[]
  /** Notes, recipes and texts that are listed below. */
  toReview: number
  /** Entries from before the first release that couldn't be moved into the current library. */
  leftBehind: number
  now: number
}

export function syncScreenState(input: Input): SyncScreenState {
  const { library, refused, toReview, leftBehind, now } = input
  const { lastSyncedAt, unsent } = library
  const status = deriveSyncStatus(library)
  const notTaken = notTakenSection(refused, lastSyncedAt)
  const isBusy = unsent.sendable > 0 || unsent.onlyHere > 0 || !library.firstLoadComplete
  const needsReview = notTaken !== null || toReview > 0
  // The server may have lost data that this device still has.
  const isGivingBack = unsent.onlyHere > 0 && status.kind === 'syncing'
  const download = library.firstLoadComplete
    ? isGivingBack
      ? GIVING_BACK
      : laterDownload(library, status)
    : firstDownload(library, status)
  const isDownloading = download !== null && status.kind === 'syncing'
  return {
    freshness: isDownloading ? null : freshnessLine(library, now),
    status,
    download,
    waiting: unsent.sendable,
    nothingWaiting: isBusy
      ? null
      : nothingWaitingMessage(unsent, { needsReview, hasLeftBehind: leftBehind > 0 }),
    notTaken,
  }
}

/**
 * `total` also counts work that isn't sent automatically, such as drafts and failed uploads. If
 * there is any, the message doesn't claim that everything has reached the server.
 */
function nothingWaitingMessage(
  { total }: LibraryStatus['unsent'],
  { needsReview, hasLeftBehind }: { needsReview: boolean; hasLeftBehind: boolean },
): SyncScreenState['nothingWaiting'] {
  const headline = 'Nothing is waiting'
  if (needsReview) return { headline, line: 'Some changes need review below.' }
  if (hasLeftBehind) return { headline, line: LEFT_BEHIND }
  const line = total === 0 ? 'Every change on this device has reached the server.' : null
  return { headline, line }
}

const LEFT_BEHIND =
  'A Fendles update changed how this phone keeps your notes. Listed below is what has not been moved.'

export function freshnessLine(library: LibraryStatus, now: number): string {
  const { connection, firstLoadComplete, downloadProgress, lastSyncedAt } = library
  // While connected, the server sends changes immediately. So the library is only out of date during a download, which
  // can take minutes after a long time offline.
  const isUpToDate =
    connection === 'online' &&
    firstLoadComplete &&
    downloadProgress === null &&
    deriveSyncStatus(library).kind === 'idle'
  return lastSyncedLine(isUpToDate ? now : lastSyncedAt, now)
}

function firstDownload(
  { downloadProgress: progress }: LibraryStatus,
  { kind }: SyncStatus,
): SyncScreenState['download'] {
  if (kind === 'syncing') {
    const line = 'Your notes show up as they arrive.'
    return { title: 'Downloading your library', line, progress }
  }
  const line = 'The download continues as soon as possible.'
  return { title: 'Your library isn’t all here yet', line, progress }
}

function laterDownload(
  { isDownloadLarge, downloadProgress: progress }: LibraryStatus,
  { kind }: SyncStatus,
): SyncScreenState['download'] {
  if (!isDownloadLarge || kind !== 'syncing') return null
  const line = 'On a slow connection, this can take a few minutes.'
  return { title: 'Downloading what’s new', line, progress }
}

const GIVING_BACK = {
  title: 'Giving back what the server has lost',
  line: 'Keep Fendles open until this is done.',
  progress: null,
}

function notTakenSection(
  refused: NotTakenChange[],
  checkpointAt: number | null,
): SyncScreenState['notTaken'] {
  const shown = withoutRecipeChanges(refused)
  if (shown.length === 0) return null
  const rows = shown.map((change) => notTakenRow(change, checkpointAt))
  return {
    label: `NOT TAKEN · ${shown.length}`,
    rows,
    dismissable: rows.filter(({ isUndone }) => isUndone).map(({ opId }) => opId),
  }
}
