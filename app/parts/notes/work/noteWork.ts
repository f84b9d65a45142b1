import type { AiTransformAction } from '@fendles/core/wire/aiTransform'
import { type NoteProgress, noteProgressWording } from '../progress/noteProgress'

export type NoteWork = { kind: 'tool' | 'tidying' | 'upload' | 'filing'; wording: string }

type UnderWay = {
  /** A writing tool that is still running after its sheet was closed. */
  tool?: AiTransformAction | null
  /** The transcript is being cleaned up. */
  isTidying?: boolean
  /** The progress of the current batch of uploads. */
  upload?: { done: number; total: number }
  progress?: NoteProgress | null
}

/** If several kinds of work are under way, returns the one the person is most likely waiting for. */
export function noteWork({ tool, isTidying, upload, progress }: UnderWay): NoteWork | null {
  if (tool) return { kind: 'tool', wording: TOOL_WORDING[tool] }
  if (isTidying) return { kind: 'tidying', wording: 'Cleaning up your words' }
  if (upload && upload.done < upload.total) {
    return { kind: 'upload', wording: `Uploading ${upload.done + 1} of ${upload.total}` }
  }
  return progress?.kind === 'sorting'
    ? { kind: 'filing', wording: noteProgressWording(progress) }
    : null
}

const TOOL_WORDING: Record<AiTransformAction, string> = {
  proofread: 'Proofreading',
  rewrite: 'Rewriting',
  summary: 'Summarising',
  key_points: 'Finding key points',
  list: 'Making a list',
  todos: 'Finding tasks',
}
