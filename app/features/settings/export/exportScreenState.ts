import type { ExportFormat } from '@fendles/core/wire/export'
import { formatFileSize } from '@fendles/core/wording/formatFileSize'
import { SEPARATOR } from '@fendles/core/wording/typography'

export type SavedExport = {
  filename: string
  bytes: number
  /** Some files aren't on the server and are therefore missing. The archive contains a list of them. */
  lacksFiles: boolean
}

export type ExportPhase =
  | { kind: 'idle' }
  /** Changes that the server doesn't have yet are sent first. */
  | { kind: 'preparing' }
  | { kind: 'downloading'; bytesWritten: number }
  | { kind: 'sharing' }
  | ({ kind: 'done' } & SavedExport)
  /** If `savedExport` is set, the archive was saved and only sharing it failed. */
  | { kind: 'error'; message: string; detail: string; savedExport: SavedExport | null }

export const EXPORT_FORMAT_ROWS: Record<
  ExportFormat,
  { title: string; detail: string; inButton: string }
> = {
  markdown: {
    title: 'Markdown',
    detail: 'folders of plain files you can read anywhere',
    inButton: 'markdown',
  },
  json: { title: 'JSON', detail: 'one structured file for other software', inButton: 'JSON' },
}

const EXPORT_FORMATS: readonly ExportFormat[] = ['markdown', 'json']

type ExportStatus =
  | { kind: 'none' }
  | { kind: 'working'; label: string }
  | { kind: 'done'; title: string; detail: string; warning: string | null }
  | { kind: 'error'; title: string; detail: string; disabled: boolean }

export function exportScreenState({
  format: chosen,
  phase,
  offline,
}: {
  format: ExportFormat
  phase: ExportPhase
  offline: boolean
}) {
  const formatsLocked = isExportBusy(phase)
  return {
    formats: EXPORT_FORMATS.map((format) => {
      const { title, detail } = EXPORT_FORMAT_ROWS[format]
      return { format, title, detail, selected: format === chosen }
    }),
    primary: { label: exportButtonLabel(chosen), disabled: formatsLocked || offline },
    formatsLocked,
    status: statusOf(phase, offline),
  }
}

export function isExportBusy({ kind }: ExportPhase): boolean {
  return kind === 'preparing' || kind === 'downloading' || kind === 'sharing'
}

function exportButtonLabel(format: ExportFormat): string {
  return `Export as ${EXPORT_FORMAT_ROWS[format].inButton}`
}

function statusOf(phase: ExportPhase, offline: boolean): ExportStatus {
  switch (phase.kind) {
    case 'idle':
      return { kind: 'none' }
    case 'preparing':
      return { kind: 'working', label: 'Getting your library ready…' }
    case 'downloading': {
      const size = formatFileSize(phase.bytesWritten)
      const label = size ? `Building your export — ${size} so far` : 'Building your export…'
      return { kind: 'working', label }
    }
    case 'sharing':
      return { kind: 'working', label: 'Opening the share sheet…' }
    case 'done':
      return {
        kind: 'done',
        title: [phase.filename, formatFileSize(phase.bytes)].filter(Boolean).join(SEPARATOR),
        detail: 'saved — share it any time',
        warning: phase.lacksFiles ? LACKS_FILES : null,
      }
    case 'error':
      return {
        kind: 'error',
        title: phase.message,
        detail: phase.detail,
        // A saved archive can be shared even offline.
        disabled: offline && phase.savedExport === null,
      }
  }
}

const LACKS_FILES =
  'Some files aren’t on the server, so the export doesn’t include them. “Missing files.txt” lists them.'
