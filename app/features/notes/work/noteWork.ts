import type { AiTransformAction } from '@fendles/core/wire/aiTransform'
import { settled } from '@fendles/core/wording/settled'
import { type NoteWay, noteWayWording } from '../../../parts/notes/way/noteWay'

/** What goes on for a note without the person, to be told in one place. */
export type NoteWork = { kind: 'tool' | 'upload' | 'filing'; wording: string }

type UnderWay = {
  /** A writing tool that works on while its sheet is closed. */
  tool: AiTransformAction | null
  /** Of the files that were being sent since the note was opened. */
  upload: { done: number; total: number }
  way: NoteWay | null
}

/** Of all that goes on, the one thing that the person waits for most. */
export function noteWork({ tool, upload, way }: UnderWay): NoteWork | null {
  if (tool) return { kind: 'tool', wording: TOOL_WORDING[tool] }
  const { done, total } = upload
  if (done < total) return { kind: 'upload', wording: `Uploading ${done + 1} of ${total}` }
  return way?.kind === 'sorting' ? { kind: 'filing', wording: noteWayWording(way) } : null
}

/** Said for a moment once it is done. The fendles come with the end of the filing. */
export function doneWording(kind: NoteWork['kind'], fendleNames: readonly string[]): string {
  if (kind === 'tool') return 'Done'
  if (kind === 'upload') return 'Uploaded'
  return fendleNames.length > 0 ? settled({ did: 'Filed', to: fendleNames }) : 'Sorted'
}

const TOOL_WORDING: Record<AiTransformAction, string> = {
  proofread: 'Proofreading',
  rewrite: 'Rewriting',
  summary: 'Summarising',
  key_points: 'Finding key points',
  list: 'Making a list',
  todos: 'Finding tasks',
}
