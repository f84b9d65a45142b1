import type { NoteOnItsWay } from '@fendles/client/reads/notesOnTheirWay'
import { filingStepWording, isBeingFiled } from './filingState'

/** The progress of a new note: being sent, then being filed. */
export type NoteWay =
  { kind: 'waiting' | 'sending' | 'stuck' } | { kind: 'sorting'; step: string | null }

type Here = { now: number; isOnline: boolean; isAiOff: boolean }

export function noteWays(notes: readonly NoteOnItsWay[], here: Here): ReadonlyMap<string, NoteWay> {
  const ways = new Map<string, NoteWay>()
  for (const note of notes) {
    const way = ways.has(note.noteId) ? null : noteWay(note, here)
    if (way) ways.set(note.noteId, way)
  }
  return ways
}

function noteWay(note: NoteOnItsWay, { now, isOnline, isAiOff }: Here): NoteWay | null {
  if (note.at === 'refused') return { kind: 'stuck' }
  if (note.at === 'queue') return { kind: isOnline ? 'sending' : 'waiting' }
  return !isAiOff && isBeingFiled({ ...note, begunAt: note.createdAt }, now)
    ? { kind: 'sorting', step: note.step }
    : null
}

export function noteWayWording(way: NoteWay): string {
  return way.kind === 'sorting' ? filingStepWording(way.step) : WAY_WORDING[way.kind]
}

const WAY_WORDING = {
  waiting: 'Waiting for a connection',
  sending: 'Sending',
  stuck: 'Couldn’t send',
}
