import { fendlePathNames } from '@fendles/core/export/noteHeader'
import { UNTITLED } from '@fendles/core/note-titles/displayTitle'
import type { ImportBatch, ImportBatchResponse } from '@fendles/core/wire/imports'
import { count, numberWording } from '@fendles/core/wording/count'
import { failure } from '@fendles/core/wording/failure'
import { formatClock } from '@fendles/core/wording/formatClock'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { failureWording } from '../../base/api/failureWording'

export const INTRO_BODY =
  'Bring in notes from other apps. You can review them before anything is added.'
export const INTRO_CAVEAT =
  'Notes keep their text, folders and dates. Pictures, files, saved things and links between notes aren’t imported. A checklist appears under Tasks once you tick or edit one of its lines.'

export const SHORTCUT_STEPS = [
  'Get the Shortcut and run it.',
  'Type in the code from this app.',
  'Review your notes here, then import them.',
]

/** For devices without the shortcut. */
export function sendPageSteps(page: string): string[] {
  return [
    'In the other app, look for “Export” in its menu or settings. Choose Markdown or text files.',
    `Open ${page} on the device that has them.`,
    'Type in the code from this app, then choose the files or their folder.',
    'Review your notes here, then import them.',
  ]
}

export const INTRO_PRIMARY_LABEL = 'Get the Shortcut'
export const INTRO_SECONDARY_LABEL = 'Show a code'
export const SHORTCUT_UNPUBLISHED_HINT = 'The Shortcut isn’t available yet. Use a code instead.'
export const RESUME_ROW_TITLE = 'Waiting to be looked over'

export const CODE_MINTING = 'Getting a code'
export const CODE_PROMPT = 'Type this code at'
export const CODE_SHORTCUT_PROMPT = 'Type this code into the Shortcut'
export const CODE_WAITING = 'Your notes will appear here automatically.'
export const CODE_ARRIVING = 'Your notes are arriving'
export const CODE_EXPIRED = 'This code has run out'
export const CODE_EXPIRED_ACTION = 'Get a new code'
export const CODE_ERROR_FALLBACK = failure({ verb: 'get', object: 'a code' })

/** Splits the code into two halves, which are easier to read and type. */
export function formatPairingCode(code: string): string {
  const middle = Math.ceil(code.length / 2)
  return `${code.slice(0, middle)} ${code.slice(middle)}`
}

export function countdownLine(secondsLeft: number): string {
  return secondsLeft > 0 ? `Runs out in ${formatClock(secondsLeft)}` : 'Checking once more'
}

type Counts = ImportBatch['counts']

export function formatImportSummaryLine(counts: Counts): string {
  const { staged, duplicates, skippedEmpty = 0 } = counts
  const parts = [`${count(staged, 'note')} ready to import`]
  if (duplicates > 0) parts.push(`${count(duplicates, 'duplicate')} skipped`)
  if (skippedEmpty > 0) parts.push(`${count(skippedEmpty, 'empty note')} skipped`)
  return parts.join(SEPARATOR)
}

export function importButtonLabel(staged: number): string {
  return `Import ${count(staged, 'note')}`
}

type Folder = ImportBatchResponse['folders'][number]

export const PREVIEW_LOADING = 'Loading what you sent…'
export const PREVIEW_LOAD_ERROR_FALLBACK = failure({ verb: 'load', object: 'what you sent' })
export const COMMIT_ERROR_FALLBACK = failure({ verb: 'begin', object: 'the import' })
export const DISCARD_ACTION = 'Don’t import'
export const DISCARD_QUESTION = {
  title: 'Discard these notes?',
  message: 'They stay in the app that they came from.',
}
export const DISCARD_ERROR_FALLBACK = failure({ verb: 'discard', object: 'these notes' })
export const PREVIEW_SAMPLE_COUNT = 5
export const NOTHING_NEW = 'There is nothing new in what you sent.'
export const NOTHING_NEW_ACTION = 'Done'

export function buildFolderBreakdown(folders: readonly Folder[]) {
  return folders
    .map(({ name, count }) => ({
      name,
      label: fendlePathNames(name).join('/').trim() || 'No folder',
      count,
    }))
    .toSorted((a, b) => b.count - a.count)
}

export function previewItemTitle({ title }: { title?: string | null }): string {
  return title?.trim() || UNTITLED
}

export const PROGRESS_DONE_ACTION = 'Go to Home'
export const PROGRESS_FAILED_MESSAGE =
  'The import stopped early. Send your notes again. Those already imported won’t be added twice.'
export const PROGRESS_FAILED_ACTION = 'Back to Settings'
export const PROGRESS_ERROR_FALLBACK = failure({ verb: 'see', object: 'how far the import is' })

export function progressPhrase(batch: ImportBatch | undefined): string {
  if (batch?.status === 'completed') return 'Downloading your notes'
  const { imported, staged } = batch?.counts ?? { imported: 0, staged: 0 }
  if (imported === 0) return 'Importing your notes'
  return `Importing ${numberWording(imported)} of ${count(staged, 'note')}`
}

type Done = {
  imported: number
  isOrganizing: boolean
}

export function formatImportDoneMessage({ imported, isOrganizing }: Done): string {
  const done = `${count(imported, 'note')} imported`
  return isOrganizing ? `${done} — Fendles is organizing them now` : done
}

export function describeImportError(error: unknown, fallback: string): string {
  return failureWording(error, {
    offline: 'Check your connection and try again.',
    otherwise: fallback,
  })
}
