import type { StepLine } from '@fendles/core/recipes/records/recordContents'
import type { ClipStep } from '@fendles/core/recipes/service/recipeNetwork'

/** The part of a recipe's video that shows a step. */
export type StepClip = ClipStep & NonNullable<StepLine['video']>

/** How much of the clip has been played at this position of the video, from 0 to 1. */
export function clipProgress({ startSeconds, endSeconds }: StepClip, seconds: number): number {
  const length = endSeconds - startSeconds
  return length > 0 ? Math.min(1, Math.max(0, (seconds - startSeconds) / length)) : 0
}

/** Players report positions that are slightly off, so the exact end of a clip may never be reported. */
const END_TOLERANCE_SECONDS = 0.05

export function isClipOver({ endSeconds }: StepClip, seconds: number): boolean {
  return seconds >= endSeconds - END_TOLERANCE_SECONDS
}
