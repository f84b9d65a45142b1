/**
 * The zoom step: 1 shows more than a month, with bars for events and tasks; 2 about a month, with
 * names; 3 a few weeks, with names and times.
 */
export type Step = 1 | 2 | 3
export const STEPS: readonly Step[] = [1, 2, 3]
export const DEFAULT_STEP: Step = 2
export const MONTH_STEP_FACT = 'pref_calendar_month_step'

/** The height of a week at each step. Each step is higher than the one before. */
export type StepHeights = Readonly<Record<Step, number>>

/** How many weeks fit on the screen. At step 2, a whole month fits unless it spans six weeks. */
const WEEKS_ON_SCREEN: Record<Step, number> = { 1: 8.5, 2: 5.5, 3: 2.8 }

export function stepHeightsFor(room: number, minHeights: StepHeights): StepHeights {
  const fit = (step: Step) => Math.max(minHeights[step], Math.floor(room / WEEKS_ON_SCREEN[step]))
  const small = fit(1)
  const middle = Math.max(fit(2), small + 1)
  return { 1: small, 2: middle, 3: Math.max(fit(3), middle + 1) }
}

/** How far the weeks can be pinched beyond their smallest and largest height, as a share of that height. */
const MAX_OVERSHOOT = 0.2

// Worklets must be declared below the functions that they call.

/** Follows the fingers less and less the further they go. The result never reaches `maxDistance`. */
function withResistance(distance: number, maxDistance: number): number {
  'worklet'
  return maxDistance * (1 - maxDistance / (distance + maxDistance))
}

export function heightWhilePinching(height: number, heights: StepHeights): number {
  'worklet'
  if (height < heights[1])
    return heights[1] - withResistance(heights[1] - height, MAX_OVERSHOOT * heights[1])
  if (height > heights[3])
    return heights[3] + withResistance(height - heights[3], MAX_OVERSHOOT * heights[3])
  return height
}

export function nearestStep(height: number, heights: StepHeights): Step {
  'worklet'
  if (height < (heights[1] + heights[2]) / 2) return 1
  return height < (heights[2] + heights[3]) / 2 ? 2 : 3
}

/**
 * A change of scale per second that counts as a quick pinch, which changes the step even if the fingers have hardly
 * moved.
 */
const QUICK_PINCH_SPEED = 1.2

/**
 * Returns the step nearest to `height`. If that is still `from`, a quick pinch goes one step
 * further, unless the fingers were moving back towards `from`.
 */
export function stepAfterPinch(
  { from, height, speed }: { from: Step; height: number; speed: number },
  heights: StepHeights,
): Step {
  'worklet'
  const nearest = nearestStep(height, heights)
  if (nearest !== from || Math.abs(speed) < QUICK_PINCH_SPEED) return nearest
  const direction = speed > 0 ? 1 : -1
  if ((height - heights[from]) * direction < 0) return nearest
  return Math.min(3, Math.max(1, from + direction)) as Step
}

function ramp(value: number, from: number, to: number): number {
  'worklet'
  return Math.min(1, Math.max(0, (value - from) / (to - from)))
}

/** The opacity of a step's contents at a given week height. Between two steps, both are visible only briefly. */
export function stepOpacity(step: Step, height: number, heights: StepHeights): number {
  'worklet'
  const [first, second] = [heights[2] - heights[1], heights[3] - heights[2]]
  const fadingOut = (from: number, gap: number) => 1 - ramp(height, from, from + 0.25 * gap)
  const fadingIn = (from: number, gap: number) => ramp(height, from + 0.1 * gap, from + 0.5 * gap)
  if (step === 1) return fadingOut(heights[1], first)
  if (step === 3) return fadingIn(heights[2], second)
  return Math.min(fadingIn(heights[1], first), fadingOut(heights[2], second))
}

const YEAR_SCALE = 0.6

export function opensYear(from: Step, scale: number): boolean {
  'worklet'
  return from === 1 && scale < YEAR_SCALE
}

/** The minimum height of a week during a pinch. */
export function smallestHeight(heights: StepHeights): number {
  return heights[1] * (1 - MAX_OVERSHOOT)
}
