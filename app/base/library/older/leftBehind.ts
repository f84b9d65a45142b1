import {
  countLeftBehind,
  type MigrationReport,
} from '@fendles/client/library/older/migrationReport'
import { notes } from '@fendles/core/schema/notes'
import { count, numberWording } from '@fendles/core/wording/count'

export type LeftBehindRow = { key: string; title: string; message: string }

/**
 * The sync screen shows these rows if some data from an older version of the app couldn't be moved into this library.
 */
export function leftBehindRows({
  isUnreadable,
  filesLeftBehind,
  rowsRefused,
}: MigrationReport): LeftBehindRow[] {
  if (isUnreadable) return [UNREADABLE]
  const files = filesLeftBehind.length
  const { [notes.name]: noteCount = 0, ...others } = rowsRefused
  const otherCount = Object.values(others).reduce((sum, rows) => sum + rows, 0)
  const parts = [
    ...(noteCount > 0 ? [count(noteCount, 'note')] : []),
    ...(otherCount > 0 ? [count(otherCount, 'other change')] : []),
  ]
  const rows: LeftBehindRow[] = []
  if (files > 0) {
    rows.push({ key: 'uploads', title: `${count(files, 'upload')} not moved`, message: UPLOADS })
  }
  if (parts.length > 0) {
    const title = `${parts.join(' and ')} not moved`
    rows.push({ key: 'notes', title, message: notesMessage(noteCount) })
  }
  return rows
}

const UNREADABLE: LeftBehindRow = {
  key: 'unreadable',
  title: 'Notes on this phone not read',
  message:
    'Your library comes from the server instead. Check that your last changes here are in it. Fendles tries again each time it opens.',
}

const UPLOADS =
  'These pictures, recordings or documents had not uploaded yet. They are only on this phone. Fendles tries again when it opens.'

function notesMessage(noteCount: number): string {
  if (noteCount === 0) {
    return 'These were changes to fendles, tasks or lists, not to notes. Those that had reached the server are in your library.'
  }
  return noteCount === 1
    ? 'If it had reached the server, it is in your library. If a note you wrote on this phone is missing, this may be the one.'
    : 'Those that had reached the server are in your library. If a note you wrote on this phone is missing, it may be one of these.'
}

/** The text on the row that opens the sync screen. */
type Meta = { text: string; emphatic: boolean }

/** Says that some data couldn't be moved, unless `meta` is more important. */
export function withLeftBehind(meta: Meta | null, report: MigrationReport): Meta | null {
  if (meta?.emphatic) return meta
  if (report.isUnreadable) return { text: 'Check your last changes', emphatic: true }
  const left = countLeftBehind(report)
  return meta ?? (left > 0 ? { text: `${numberWording(left)} not moved`, emphatic: false } : null)
}
