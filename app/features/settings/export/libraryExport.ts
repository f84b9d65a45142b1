import { failureWording } from '@fendles/app/base/api/failureWording'
import { requireSameAccount } from '@fendles/app/base/library/phoneClient'
import { getPhoneRuntime } from '@fendles/app/base/library/phoneRuntime'
import { phoneSessionDeps } from '@fendles/app/base/library/phoneSessionDeps'
import { saveArchive } from '@fendles/app/base/library/saveArchive'
import { shareArchive } from '@fendles/app/base/platform/share-sheet/shareArchive'
import { MAX_ARCHIVE_AGE_MS } from '@fendles/client/files/sweepFiles'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { formatDayKey } from '@fendles/core/dates/dayKeys'
import { ARCHIVE_END_BYTES, readArchiveEnd } from '@fendles/core/export/archiveEnd'
import { archivePath, isArchivePath } from '@fendles/core/files/filePaths'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import type { ExportFormat } from '@fendles/core/wire/export'
import { paths } from '@fendles/core/wire/paths'
import { showAlert } from '@fendles/design/menus/showAlert'
import {
  EXPORT_FORMAT_ROWS,
  type ExportPhase,
  isExportBusy,
  type SavedExport,
} from './exportScreenState'
import { unsentChangesQuestion } from './unsentChangesQuestion'

type LibraryExport = ReturnType<typeof createLibraryExport>

const PROGRESS_INTERVAL_MS = 200

const exportsByLibrary = new WeakMap<LibraryClient, LibraryExport>()

/** The export continues while the person is on other pages. */
export function libraryExportOf(client: LibraryClient): LibraryExport {
  const libraryExport = exportsByLibrary.get(client) ?? createLibraryExport(client)
  exportsByLibrary.set(client, libraryExport)
  return libraryExport
}

function createLibraryExport(client: LibraryClient) {
  const { files } = client
  const phase = createObservableValue<ExportPhase>({ kind: 'idle' })

  async function save(format: ExportFormat): Promise<SavedExport> {
    // Delete earlier archives, because each of them contains the whole library unencrypted.
    for (const { path } of await files.list()) {
      if (isArchivePath(path, 'library')) await files.remove(path)
    }
    phase.set({ kind: 'downloading', bytesWritten: 0 })
    let lastUpdateAt = 0
    const { path, filename, bytes } = await saveArchive(client, {
      kind: 'library',
      address: `${paths.me.export}?format=${format}`,
      name: `Fendles ${formatDayKey(new Date())} ${EXPORT_FORMAT_ROWS[format].title}`,
      onProgress(bytesWritten) {
        // Limit the updates, because hundreds of chunks can arrive per second.
        if (Date.now() - lastUpdateAt < PROGRESS_INTERVAL_MS) return
        lastUpdateAt = Date.now()
        phase.set({ kind: 'downloading', bytesWritten })
      },
    })
    const { isWhole, lacksFiles } = await readEndOf(path)
    if (isWhole) return { filename, bytes, lacksFiles }
    await files.remove(path)
    throw new Error(STOPPED)
  }

  const readEndOf = async (path: string) =>
    readArchiveEnd(await files.readEnd(path, ARCHIVE_END_BYTES))

  async function share(savedExport: SavedExport): Promise<void> {
    const { filename } = savedExport
    phase.set({ kind: 'sharing' })
    try {
      const uri = await files.addressOf(archivePath('library', filename))
      if (uri === null) return phase.set(GONE)
      await shareArchive({ uri, filename, title: filename })
      phase.set({ kind: 'done', ...savedExport })
    } catch (error) {
      const detail = error instanceof Error ? error.message : 'Try again.'
      phase.set({ kind: 'error', message: 'Couldn’t share the export', detail, savedExport })
    }
  }

  return {
    phase,
    share,

    async start(format: ExportFormat, isShown: () => boolean): Promise<void> {
      if (isExportBusy(phase.get())) return
      phase.set({ kind: 'preparing' })
      try {
        if (!(await sendUnsentChanges())) return phase.set({ kind: 'idle' })
        // Sending may have taken a while. If somebody else is signed in by now, the server would export their library.
        requireSameAccount(client)
        const kept = await save(format)
        if (isShown()) await share(kept)
        else phase.set({ kind: 'done', ...kept })
      } catch (error) {
        const detail = failureWording(error, { offline: STOPPED, otherwise: REFUSED })
        phase.set({
          kind: 'error',
          message: 'Couldn’t export your library',
          detail,
          savedExport: null,
        })
      }
    },

    /** Looks for an archive that was saved before the app was restarted. */
    async findSavedArchive(): Promise<void> {
      const storedFiles = await files.list()
      const kept = storedFiles.find(({ path, changedAt }) => {
        const isFresh = changedAt > Date.now() - MAX_ARCHIVE_AGE_MS
        return isFresh && isArchivePath(path, 'library')
      })
      if (!kept) return
      const { path, byteSize: bytes } = kept
      const { isWhole, lacksFiles } = await readEndOf(path)
      const filename = path.slice(archivePath('library', '').length)
      if (isWhole && phase.get().kind === 'idle') {
        phase.set({ kind: 'done', filename, bytes, lacksFiles })
      }
    },
  }
}

/** Sends all changes first, because the server creates the archive. Resolves to false if the person cancels. */
async function sendUnsentChanges(): Promise<boolean> {
  const { pushPendingOps, countUnsentChanges } = phoneSessionDeps(getPhoneRuntime())
  const outcome = await pushPendingOps()
  const left = await countUnsentChanges()
  if (left === 0) return true
  const { title, message, goOn } = unsentChangesQuestion(left, outcome)
  return new Promise((answer) =>
    showAlert({
      title,
      message,
      buttons: [
        { text: 'Cancel', style: 'cancel', onPress: () => answer(false) },
        { text: goOn, onPress: () => answer(true) },
      ],
      onDismiss: () => answer(false),
    }),
  )
}

const STOPPED = 'The download stopped. Check your connection, and the free space on this device.'
const REFUSED = 'The server couldn’t create the archive. Try again in a moment.'
const GONE: ExportPhase = {
  kind: 'error',
  message: 'This export is no longer here',
  detail: 'Exports are only kept for a day. Export your library again.',
  savedExport: null,
}
