import { type NoteId, noteIdSchema } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import { saveWithBackup } from '../backUpTyping'
import { type DraftFile, draftFileSchema } from '../notes/unfinishedNote'
import type { WriteContext } from '../runWrite'
import type { WritableLibrary } from '../writableLibrary'
import { addFile } from './addFile'

type ExpectedFiles = { noteId: NoteId; files: readonly DraftFile[] }

const expectedFilesSchema: z.ZodType<ExpectedFiles> = z.object({
  noteId: noteIdSchema,
  files: z.array(draftFileSchema),
})

const BACKUP_PREFIX = 'pasted-files:'

/**
 * Adds the files of text that is pasted into a note, before they are stored. Backs them up like the text. Otherwise, if
 * the app closed now, the text would link to unknown files, even if they are copies of files in other notes.
 */
export function expectFiles(library: WritableLibrary, expected: ExpectedFiles): Promise<void> {
  // Each paste has its own backup, because the next one can follow before this one is saved.
  const name = BACKUP_PREFIX + expected.files[0]?.id
  const save = () => library.write(addExpectedFiles, expected)
  return saveWithBackup(library, { name, text: JSON.stringify(expected) }, save)
}

export const isExpectedFiles = (backupName: string) => backupName.startsWith(BACKUP_PREFIX)

export async function restoreExpectedFiles(
  ctx: WriteContext,
  backup: string | null,
): Promise<void> {
  await addExpectedFiles(ctx, expectedFilesSchema.parse(parsedJson(backup)))
}

async function addExpectedFiles(
  ctx: WriteContext,
  { noteId, files }: ExpectedFiles,
): Promise<void> {
  for (const file of files) {
    // The app may have closed after saving the files, but before deleting their backup.
    const isKnown = await ctx.tx.get(
      Sql`SELECT 1 FROM attachments WHERE id = ?1 UNION ALL SELECT 1 FROM files_to_send WHERE id = ?1`,
      [file.id],
    )
    if (!isKnown) await addFile(ctx, { ...file, noteId, isComing: true })
  }
}
