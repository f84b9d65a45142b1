import { expect, test } from 'vitest'
import { type ExportPhase, exportScreenState } from './exportScreenState'
import { unsentChangesQuestion } from './unsentChangesQuestion'

const savedExport = { filename: 'Fendles.zip', bytes: 2_400_000, lacksFiles: false }
const failed = { kind: 'error', message: 'Couldn’t', detail: 'Why', savedExport: null } as const
const saved = { kind: 'done', detail: 'saved — share it any time' }

test.each<[string, ExportPhase, object, boolean]>([
  ['nothing before an export', { kind: 'idle' }, { kind: 'none' }, false],
  ['the preparation', { kind: 'preparing' }, { label: 'Getting your library ready…' }, true],
  [
    'the start of the download',
    { kind: 'downloading', bytesWritten: 0 },
    { label: 'Building your export…' },
    true,
  ],
  [
    'how much has been downloaded',
    { kind: 'downloading', bytesWritten: 12_000 },
    { label: 'Building your export — 12 KB so far' },
    true,
  ],
  [
    'that the share sheet is opening',
    { kind: 'sharing' },
    { label: 'Opening the share sheet…' },
    true,
  ],
  [
    'the name and size of the archive',
    { kind: 'done', ...savedExport },
    { ...saved, title: 'Fendles.zip · 2.4 MB', warning: null },
    false,
  ],
  [
    'only the name if the size is unknown',
    { kind: 'done', ...savedExport, bytes: 0 },
    { title: 'Fendles.zip' },
    false,
  ],
  [
    'a warning if files are missing',
    { kind: 'done', ...savedExport, lacksFiles: true },
    { warning: expect.stringContaining('Missing files.txt') },
    false,
  ],
  ['why the export failed', failed, { title: 'Couldn’t', detail: 'Why' }, false],
])('shows %s', (_what, phase, status, isLocked) => {
  const state = (offline: boolean) => exportScreenState({ format: 'json', phase, offline })
  expect(state(false)).toMatchObject({
    status,
    formatsLocked: isLocked,
    primary: { label: 'Export as JSON', disabled: isLocked },
  })
  expect(state(true)).toMatchObject({ formatsLocked: isLocked, primary: { disabled: true } })
})

test.each([
  ['disables a retry if no archive was saved', null, true],
  ['allows a retry if only sharing failed', savedExport, false],
])('while offline, %s', (_what, savedExport, isDisabled) => {
  const state = exportScreenState({
    format: 'json',
    phase: { ...failed, savedExport },
    offline: true,
  })
  expect(state.status).toMatchObject({ disabled: isDisabled })
})

test.each([
  [
    'advises trying again later while offline',
    1,
    'offline',
    'Export without 1 change?',
    /has not .* lack it\. Try again later/,
  ],
  [
    'refers to the Sync page if waiting doesn’t help',
    3,
    'kept_here',
    'Export without 3 changes?',
    /have not .* lack them\. “Sync” in Settings/,
  ],
] as const)('the question about unsent changes %s', (_which, left, outcome, title, message) => {
  expect(unsentChangesQuestion(left, outcome)).toMatchObject({
    title,
    message: expect.stringMatching(message),
  })
})
