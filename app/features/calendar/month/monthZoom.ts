/** How closely one looks: bars for a month and more, names for a month, times for some weeks. */
export type Step = 1 | 2 | 3
export const STEPS: readonly Step[] = [1, 2, 3]
export const DEFAULT_STEP: Step = 2

/** The heights of a week at each step; they always grow. */
export type StepHeights = Readonly<Record<Step, number>>

/** How many weeks fit on the screen. At the second step that is any month but the longest. */
const WEEKS_ON_SCREEN: Record<Step, number> = { 1: 8.5, 2: 5.5, 3: 2.8 }

/** `room` is the height left for the weeks, `minHeights` what a week needs at each step. */
export function stepHeightsFor(room: number, minHeights: StepHeights): StepHeights {
  const fit = (step: Step) => Math.max(minHeights[step], Math.floor(room / WEEKS_ON_SCREEN[step]))
  const small = fit(1)
  const middle = Math.max(fit(2), small + 1)
  return { 1: small, 2: middle, 3: Math.max(fit(3), middle + 1) }
}

/** How far the weeks give way beyond their smallest and largest height. */
const GIVE = 0.2

// What runs on the UI thread has to stand below what it calls.

/** Gives way less and less, and never goes beyond `maxWay`. */
function resisted(way: number, maxWay: number): number {
  'worklet'
  return maxWay * (1 - maxWay / (way + maxWay))
}

/** The height of weeks under the fingers. */
export function heldHeight(height: number, heights: StepHeights): number {
  'worklet'
  if (height < heights[1]) return heights[1] - resisted(heights[1] - height, GIVE * heights[1])
  if (height > heights[3]) return heights[3] + resisted(height - heights[3], GIVE * heights[3])
  return height
}

export function nearestStep(height: number, heights: StepHeights): Step {
  'worklet'
  if (height < (heights[1] + heights[2]) / 2) return 1
  return height < (heights[2] + heights[3]) / 2 ? 2 : 3
}

/** A change of scale in a second that means a step, also when the fingers have hardly moved. */
const QUICK = 1.2

/** Where the zoom comes to rest. A quick pinch goes one step, and never against its own way. */
export function settledStep(
  { from, height, speed }: { from: Step; height: number; speed: number },
  heights: StepHeights,
): Step {
  'worklet'
  const nearest = nearestStep(height, heights)
  if (nearest !== from || Math.abs(speed) < QUICK) return nearest
  const way = speed > 0 ? 1 : -1
  if ((height - heights[from]) * way < 0) return nearest
  return Math.min(3, Math.max(1, from + way)) as Step
}

function ramp(value: number, from: number, to: number): number {
  'worklet'
  return Math.min(1, Math.max(0, (value - from) / (to - from)))
}

/** How visible the look of a step is on weeks of any height: one fades out before the next fades in. */
export function lookOpacity(step: Step, height: number, heights: StepHeights): number {
  'worklet'
  const [first, second] = [heights[2] - heights[1], heights[3] - heights[2]]
  const leaving = (from: number, way: number) => 1 - ramp(height, from, from + 0.25 * way)
  const coming = (from: number, way: number) => ramp(height, from + 0.1 * way, from + 0.5 * way)
  if (step === 1) return leaving(heights[1], first)
  if (step === 3) return coming(heights[2], second)
  return Math.min(coming(heights[1], first), leaving(heights[2], second))
}

/** Closing the fingers so far at the smallest step asks for the whole year. */
const YEAR_SCALE = 0.6

export function asksForYear(from: Step, scale: number): boolean {
  'worklet'
  return from === 1 && scale < YEAR_SCALE
}

/** The least that weeks ever have under the fingers. */
export function smallestHeight(heights: StepHeights): number {
  return heights[1] * (1 - GIVE)
}
