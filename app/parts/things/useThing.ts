import {
  type NoteOfThing,
  notesOfThingRead,
  thingInNoteRead,
} from '@fendles/client/reads/notesOfThing'
import { parseThingRow, type SavedThing } from '@fendles/client/reads/savedThings'
import { inTreeOrder, type ThingFendle, thingFendlesRead } from '@fendles/client/reads/thingFendles'
import { type ThingPageRow, thingPageRead } from '@fendles/client/reads/thingPage'
import type { ThingId } from '@fendles/core/ids/recordId'
import { type ReadResult, useRead } from '../../base/library/useRead'
import { useFendleTree } from '../fendles/fendleReads'
import { type SavingNote, savingNote } from './savingNote'
import { savingQuote } from './savingQuote'

/** A thing with all that its page shows of it. */
export type ThingOnPage = {
  thing: SavedThing
  /** Where an event takes place. */
  venueName: string | null
  /** The notes that it is on, the newest first. */
  notes: readonly NoteOfThing[]
  /** Its own and those of its notes, as the tree orders them. */
  fendles: readonly ThingFendle[]
  /** The note that it was saved with, and what that says. */
  saving: (SavingNote & { quote: string | null }) | null
}

/** One saved thing, live. Null until all of it was read, and for one that isn't there any more. */
export function useThing(thingId: ThingId): ReadResult<ThingOnPage | null> {
  const { data: row, ...thingRead } = useRead(thingPageRead(thingId), firstRow)
  const { data: notes, ...notesRead } = useRead(notesOfThingRead(thingId))
  const { data: fendles, ...fendlesRead } = useRead(thingFendlesRead(thingId))
  const { data: tree, ...treeRead } = useFendleTree()
  const saving = row && savingNote(notes, row.createdBy)
  const { data: words, ...wordsRead } = useRead(
    saving && thingInNoteRead(saving.note.noteId, thingId),
  )
  const reads = [thingRead, notesRead, fendlesRead, treeRead, ...(saving ? [wordsRead] : [])]
  const isFetched = reads.every((read) => read.isFetched)
  const [inNote] = words
  return {
    data:
      row && isFetched
        ? {
            thing: parseThingRow(row),
            venueName: row.venueName,
            notes,
            fendles: inTreeOrder(fendles, tree),
            saving: saving && { ...saving, quote: inNote ? savingQuote(inNote, row.name) : null },
          }
        : null,
    isFetched,
    isError: reads.some((read) => read.isError),
    refetch: () => {
      for (const { refetch } of reads) refetch()
    },
  }
}

const firstRow = ([row]: ThingPageRow[]): ThingPageRow | null => row ?? null
