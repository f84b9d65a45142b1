import { hasFile } from '@fendles/core/files/fileLinks'
import {
  type FendleId,
  fendleIdSchema,
  idFrom,
  type NoteId,
  type ThingId,
  thingIdSchema,
} from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { attachmentKindSchema, attachmentMimeSchema } from '@fendles/core/wire/attachments'
import { z } from 'zod'
import { readLibraryFact, writeLibraryFact } from '../../database/libraryFactTable'
import type { LibraryReader } from '../../database/port'
import type { NoteTexts } from '../note-document/storedDocument'
import type { WriteContext } from '../runWrite'

// The new note that the person hasn't saved yet. It is only stored while it has content, because signing out warns
// about everything stored under this name.

export const UNFINISHED_NOTE_NAME = 'phone-new-note:ordinary'

export const draftFileSchema = z.object({
  id: z.string().min(1),
  kind: attachmentKindSchema,
  mime: attachmentMimeSchema,
  name: z.string().nullable(),
  byteSize: z.number(),
  width: z.number().nullable(),
  height: z.number().nullable(),
  durationSec: z.number().nullable(),
  inline: z.boolean().default(false),
  /** The id of the file in another note that was copied. This file may not be on the device then. */
  copyOf: z.string().optional(),
})

/** The file itself is stored at `attachmentPath(file)`. */
export type DraftFile = z.infer<typeof draftFileSchema> & {
  /** The file is still being stored. Never read back: if the app was closed in the meantime, the file is lost. */
  isComing?: boolean
}

const draftRecordingSchema = z.object({
  recordingId: z.string().min(1),
  recordedAt: z.string(),
  byteSize: z.number(),
  durationMs: z.number(),
  peaks: z.array(z.number()).nullable(),
  /** The live transcript covers all of the recording, none, or the part before `liveWordsEndMs`. */
  liveWords: z.enum(['all', 'some', 'none']),
  liveWordsEndMs: z.number().nullable(),
})

/** The sound file is stored at `soundPath(recordingId)`. */
export type DraftRecording = z.infer<typeof draftRecordingSchema>

export type DraftChoice = {
  fendleIds: readonly FendleId[]
  thingIds: readonly ThingId[]
  /** The person chose to save the note as a task. Has no effect if the text contains no date. */
  isTask: boolean
  /** The repeat that the person chose, or null if they removed it. Undefined to use the one in the text. */
  repeat?: string | null
}

const draftChoiceSchema = z
  .object({
    fendleIds: z.array(fendleIdSchema).readonly(),
    thingIds: z.array(thingIdSchema).readonly().default([]),
    isTask: z.boolean(),
    repeat: z.string().nullable().optional(),
    /** If false, `repeat` is only stored because earlier versions of the app can't read a draft without it. */
    isRepeatChosen: z.boolean().optional(),
  })
  .transform(({ repeat, isRepeatChosen = repeat != null, ...choice }): DraftChoice => {
    return isRepeatChosen ? { ...choice, repeat } : choice
  })

export const NOTHING_CHOSEN: DraftChoice = {
  fendleIds: [],
  thingIds: [],
  isTask: false,
}

const unfinishedNoteSchema = z.object({
  version: z.literal(1),
  /** The id that the saved note will have. */
  noteId: z
    .string()
    .min(1)
    .transform(idFrom<NoteId>),
  title: z.string(),
  body: z.string(),
  files: z.array(draftFileSchema).default([]),
  recordings: z.array(draftRecordingSchema).default([]),
  choice: draftChoiceSchema.default(NOTHING_CHOSEN),
  /** "Tomorrow" in the note is relative to this time. Older versions of the app didn't store it. */
  writtenAt: z.number().default(() => Date.now()),
})

export type DraftContent = NoteTexts & {
  files: readonly DraftFile[]
  recordings: readonly DraftRecording[]
  choice: DraftChoice
  writtenAt: number
}

export type UnfinishedNote = DraftContent & { noteId: NoteId }

export class UnreadableDraftError extends Error {
  override name = 'UnreadableDraftError'

  constructor() {
    super('This unfinished note could not be read. Its saved copy has been kept.')
  }
}

export async function readUnfinishedNote(db: LibraryReader): Promise<UnfinishedNote | null> {
  const stored = await readLibraryFact(db, UNFINISHED_NOTE_NAME)
  return stored === null ? null : parseUnfinishedNote(stored)
}

export function parseUnfinishedNote(stored: string): UnfinishedNote {
  try {
    const { version: _, ...unfinished } = unfinishedNoteSchema.parse(JSON.parse(stored))
    return unfinished
  } catch {
    throw new UnreadableDraftError()
  }
}

export function serializeUnfinishedNote({ choice, ...unfinished }: UnfinishedNote): string {
  const { repeat = null } = choice
  const isRepeatChosen = choice.repeat !== undefined
  return JSON.stringify({
    version: 1,
    ...unfinished,
    choice: { ...choice, repeat, isRepeatChosen },
  })
}

export async function writeUnfinishedNote(
  { tx }: WriteContext,
  unfinished: UnfinishedNote,
): Promise<void> {
  await writeLibraryFact(tx, UNFINISHED_NOTE_NAME, serializeUnfinishedNote(unfinished))
}

/** Does nothing if the person has started another note in the meantime. */
export async function removeUnfinishedNote({ tx }: WriteContext, noteId: NoteId): Promise<void> {
  const unfinished = await readUnfinishedNote(tx)
  if (unfinished?.noteId === noteId) await writeLibraryFact(tx, UNFINISHED_NOTE_NAME, null)
}

/** Files that were deleted from the text no longer belong to the note. */
export function filesOf({ body, files }: Pick<DraftContent, 'body' | 'files'>): DraftFile[] {
  return files.filter(({ id, inline }) => !inline || hasFile(body, id))
}

/** An empty body becomes a space, because `makeNote` refuses empty content. */
export function noteFromTexts({ title, body }: NoteTexts) {
  return {
    title: title.trim() === '' ? null : title,
    content: body.trim() === '' ? ' ' : body,
  }
}

/** Renames the unreadable note, so that the person can start a new one. Each start of the app tries to read it again. */
export async function setUnreadableNoteAside({ tx, newId }: WriteContext): Promise<void> {
  const sql = Sql`UPDATE client_state SET name = ? WHERE name = ?`
  await tx.execute(sql, [unreadableNoteName(newId()), UNFINISHED_NOTE_NAME])
}

export const UNREADABLE_PREFIX = 'phone-new-note:unreadable:'

export const unreadableNoteName = (id: string) => UNREADABLE_PREFIX + id
