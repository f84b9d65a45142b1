import type { ExportFormat } from '@fendles/core/wire/export'
import { formatFileSize } from '@fendles/core/wording/formatFileSize'
import { SEPARATOR } from '@fendles/core/wording/typography'

/** An archive of the library on this device. */
export type KeptExport = {
  filename: string
  bytes: number
  /** Some of its files are not on the server, and a list in it names them. */
  lacksFiles: boolean
}

export type ExportPhase =
  | { kind: 'idle' }
  /** What isn't on the server yet is sent there. */
  | { kind: 'preparing' }
  | { kind: 'downloading'; bytesWritten: number }
  | { kind: 'sharing' }
  | ({ kind: 'done' } & KeptExport)
  /** With `kept`, only the handing on failed. */
  | { kind: 'error'; message: string; detail: string; kept: KeptExport | null }

export const EXPORT_BODY =
  'Everything you’ve saved, as one zip you can keep or open elsewhere. Nothing in Fendles is changed by exporting.'
export const EXPORT_ATTACHMENTS_CAVEAT =
  'Pictures, files and recordings come along. Notes of other people and what you deleted do not.'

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

export const EXPORT_FORMATS: readonly ExportFormat[] = ['markdown', 'json']

type ExportStatus =
  | { kind: 'none' }
  | { kind: 'working'; label: string }
  | { kind: 'done'; title: string; detail: string; warning: string | null; shareLabel: string }
  | { kind: 'error'; title: string; detail: string; retryLabel: string; disabled: boolean }

/** What the screen shows. */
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
    body: EXPORT_BODY,
    formats: EXPORT_FORMATS.map((format) => {
      const { title, detail } = EXPORT_FORMAT_ROWS[format]
      return { format, title, detail, selected: format === chosen }
    }),
    caveat: EXPORT_ATTACHMENTS_CAVEAT,
    primary: { label: exportButtonLabel(chosen), disabled: formatsLocked || offline },
    formatsLocked,
    status: statusOf(phase, offline),
  }
}

export function isExportBusy({ kind }: ExportPhase): boolean {
  return kind === 'preparing' || kind === 'downloading' || kind === 'sharing'
}

export function exportButtonLabel(format: ExportFormat): string {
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
        shareLabel: 'Share',
      }
    case 'error':
      return {
        kind: 'error',
        title: phase.message,
        detail: phase.detail,
        retryLabel: 'Try again',
        // What is saved can be handed on anywhere.
        disabled: offline && phase.kept === null,
      }
  }
}

const LACKS_FILES =
  'Some files are not on the server, so they are not in it. “Missing files.txt” names them.'
