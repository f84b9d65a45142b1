import { Readable } from 'node:stream'
import { MISSING_FILES } from '@fendles/core/export/archiveEnd'
import type { ExportFormat } from '@fendles/core/wire/export'
import { createNoteWriter } from '../notes/actions/exportInThread'
import { type ZippedFile, zipFiles } from '../notes/actions/zipFiles'
import { zoneOfPerson } from '../people/personSettings'
import type { ExportedLibrary } from './exportedLibrary'
import { jsonArchive } from './jsonArchive'
import { markdownArchive } from './markdownArchive'
import { textFile } from './zipEntries'

const ARCHIVES = { markdown: markdownArchive, json: jsonArchive }

export function exportLibrary(
  library: Omit<ExportedLibrary, 'missingFiles' | 'write' | 'zone'>,
  format: ExportFormat,
): Readable {
  const { db, account } = library.rows
  const write = createNoteWriter(account)
  const zone = zoneOfPerson(db, account)
  const files = archive({ ...library, write, zone, missingFiles: [] }, format)
  return Readable.from(zipFiles(files, zone))
}

async function* archive(
  library: ExportedLibrary,
  format: ExportFormat,
): AsyncGenerator<ZippedFile> {
  yield* ARCHIVES[format](library)
  const { missingFiles } = library
  if (missingFiles.length === 0) return
  const why = 'These files are not on the server, so they could not be exported:'
  yield textFile(MISSING_FILES, [why, '', ...missingFiles, ''].join('\n'))
}
