import type { StepLine } from '@fendles/core/recipes/records/recordContents'
import type { ClipStep } from '@fendles/core/recipes/service/recipeNetwork'

/** Where a step can be seen: a stretch of a video that the recipe's note has. */
export type StepClip = ClipStep & NonNullable<StepLine['video']>

/** How much of it has been seen at a moment of the video, from 0 to 1. */
export function clipProgress({ startSeconds, endSeconds }: StepClip, seconds: number): number {
  const length = endSeconds - startSeconds
  return length > 0 ? Math.min(1, Math.max(0, (seconds - startSeconds) / length)) : 0
}

/** Players stop a little before or after a moment, never at it. */
const NEARLY_SECONDS = 0.05

export function isClipOver({ endSeconds }: StepClip, seconds: number): boolean {
  return seconds >= endSeconds - NEARLY_SECONDS
}
