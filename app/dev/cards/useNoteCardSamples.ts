import { notesInFendleRead } from '@fendles/client/reads/fendles/fendlePage'
import { recentNotesRead } from '@fendles/client/reads/notes/recentNotes'
import type { FendleId } from '@fendles/core/ids/recordId'
import { useMoment } from '../../base/dates/useMoment'
import { combineReads } from '../../base/library/combineReads'
import { type ReadResult, useRead } from '../../base/library/useRead'
import { fendlePigment } from '../../parts/fendles/fendlePigment'
import { useFendleTree } from '../../parts/fendles/fendleReads'
import { useProgressByNote } from '../../parts/notes/progress/useProgressByNote'
import { cardFactsRead } from './cardFacts'
import { type NoteCardSample, noteCardSample } from './noteCardSample'

export function useNoteCardSamples(
  fendleId: FendleId | null,
  limit: number,
): ReadResult<NoteCardSample[]> {
  const tree = useFendleTree()
  const notes = useRead(
    fendleId ? notesInFendleRead({ fendleId, onlyHere: false, limit }) : recentNotesRead(limit),
  )
  const facts = useRead(cardFactsRead(notes.data.map(({ id }) => id)))
  const progressByNote = useProgressByNote()
  const moment = useMoment()
  const pigment = fendleId && fendlePigment(tree.data, fendleId)
  const factsOf = new Map(facts.data.map((one) => [one.noteId, one]))
  const samples = notes.data.flatMap((note) => {
    const noteFacts = factsOf.get(note.id)
    const progress = progressByNote.get(note.id) ?? null
    return noteFacts
      ? [noteCardSample(note, { ...moment, facts: noteFacts, progress, pigment })]
      : []
  })
  return { data: samples, ...combineReads(tree, notes, facts) }
}
