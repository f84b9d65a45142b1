/** The duration of a frame at 60 frames per second. */
export const FRAME_BUDGET_MS = 16.7
/** Differences between timestamps aren't exact: 16.7 ms can come out as 16.700000002. */
const ROUNDING_ERROR_MS = 0.001

type FrameCounters = {
  armed: boolean
  /** The first frame isn't counted, because it began before the measurement. */
  skipFirst: boolean
  frames: number
  total: number
  worst: number
  over: number
}

export const INITIAL_COUNTERS: FrameCounters = {
  armed: false,
  skipFirst: true,
  frames: 0,
  total: 0,
  worst: 0,
  over: 0,
}

export type FrameReport = {
  frames: number
  meanMs: number
  worstMs: number
  overBudget: number
}

/** Changes `counters` in place. It runs on every frame, so it must not create objects. */
export function countFrame(counters: FrameCounters, sincePrevious: number | null): void {
  'worklet'
  if (!counters.armed || sincePrevious === null) return
  if (counters.skipFirst) {
    counters.skipFirst = false
    return
  }
  counters.frames += 1
  counters.total += sincePrevious
  if (sincePrevious > counters.worst) counters.worst = sincePrevious
  if (sincePrevious > FRAME_BUDGET_MS + ROUNDING_ERROR_MS) counters.over += 1
}

export function frameReport({ frames, total, worst, over }: FrameCounters): FrameReport {
  return {
    frames,
    meanMs: frames === 0 ? 0 : toHundredths(total / frames),
    worstMs: toHundredths(worst),
    overBudget: over,
  }
}

function toHundredths(ms: number): number {
  return Math.round(ms * 100) / 100
}
