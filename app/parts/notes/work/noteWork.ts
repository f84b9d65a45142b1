import type { AiTransformAction } from '@fendles/core/wire/aiTransform'
import { type NoteWay, noteWayWording } from '../way/noteWay'

/** What goes on for a note without the person, to be told in one place. */
export type NoteWork = { kind: 'tool' | 'tidying' | 'upload' | 'filing'; wording: string }

type UnderWay = {
  /** A writing tool that works on while its sheet is closed. */
  tool?: AiTransformAction | null
  /** What was said gets better words. */
  isTidying?: boolean
  /** Of the files that were being sent since the note was opened. */
  upload?: { done: number; total: number }
  way?: NoteWay | null
}

/** Of all that goes on, the one thing that the person waits for most. */
export function noteWork({ tool, isTidying, upload, way }: UnderWay): NoteWork | null {
  if (tool) return { kind: 'tool', wording: TOOL_WORDING[tool] }
  if (isTidying) return { kind: 'tidying', wording: 'Cleaning up your words' }
  if (upload && upload.done < upload.total) {
    return { kind: 'upload', wording: `Uploading ${upload.done + 1} of ${upload.total}` }
  }
  return way?.kind === 'sorting' ? { kind: 'filing', wording: noteWayWording(way) } : null
}

const TOOL_WORDING: Record<AiTransformAction, string> = {
  proofread: 'Proofreading',
  rewrite: 'Rewriting',
  summary: 'Summarising',
  key_points: 'Finding key points',
  list: 'Making a list',
  todos: 'Finding tasks',
}
