import { DAY_MS } from '../../dates/zones'
import { occurrencesOfRule } from './occurrencesOfRule'
import { parseRepeat } from './parseRepeat'
import type { RepeatRule } from './repeatRule'
import { localTimeOfKey, type SeriesFrame } from './seriesFrame'
import { floorDay, MAX_WALL_MS, MIN_WALL_MS } from './wallTime'

const MAX_CACHED_PLANS = 1024
/** The last occurrence of a rule with COUNT isn't searched beyond this. */
const MAX_COUNTED_MS = 120 * 366 * DAY_MS

type PlanFrame = Pick<SeriesFrame, 'allDay' | 'zone' | 'startWall'>

type RuleEnd =
  | { kind: 'never' }
  | { kind: 'at'; wall: number }
  /** There are too many occurrences to count. */
  | { kind: 'uncounted'; knownUntil: number }

export type RepeatPlan = {
  /** A local time as a number (`wall`): 9:00 has the milliseconds of 9:00 UTC. */
  startWall: number
  /** Why the repeat text is invalid. The series then has only its first occurrence. */
  reason: string | null
  rules: { rule: RepeatRule; end: RuleEnd }[]
  added: number[]
  removed: Set<number>
  removedDays: Set<number>
}

const plans = new Map<string, RepeatPlan>()

export function planOf(frame: PlanFrame, repeatText: string | null): RepeatPlan {
  const { allDay, zone, startWall } = frame
  const key = [allDay ? 'd' : 't', zone ?? '~', startWall, repeatText ?? ''].join('|')
  const cached = plans.get(key)
  if (cached) return cached
  const [oldest] = plans.keys()
  if (plans.size >= MAX_CACHED_PLANS && oldest !== undefined) plans.delete(oldest)
  const plan = makePlan(frame, repeatText)
  plans.set(key, plan)
  return plan
}

/**
 * The local start times of all occurrences from `from` up to, but not including, `to`. The start of
 * the series is an occurrence even if the rule doesn't match it, unless it is excluded. Null if
 * there are too many to compute.
 */
export function occurrencesOfPlan(plan: RepeatPlan, from: number, to: number): number[] | null {
  const first = Math.max(from, MIN_WALL_MS)
  const last = Math.min(to, MAX_WALL_MS) - 1
  if (last < first) return []
  const walls = new Set(
    [plan.startWall, ...plan.added].filter((wall) => wall >= first && wall <= last),
  )
  for (const { rule, end } of plan.rules) {
    if (end.kind === 'uncounted' && last > end.knownUntil) return null
    const lastOfRule = end.kind === 'at' ? Math.min(last, end.wall) : last
    const ofRule = occurrencesOfRule(rule, plan.startWall, first, lastOfRule)
    if (ofRule === null) return null
    for (const wall of ofRule) walls.add(wall)
  }
  return [...walls]
    .filter((wall) => !plan.removed.has(wall) && !plan.removedDays.has(floorDay(wall)))
    .sort((a, b) => a - b)
}

function makePlan(frame: PlanFrame, repeatText: string | null): RepeatPlan {
  const reading = parseRepeat(repeatText)
  const plan = planWithoutRules(frame, reading.kind === 'unreadable' ? reading.reason : null)
  if (reading.kind !== 'rules') return plan
  for (const date of reading.exdates) {
    const localTime = localTimeOfKey(frame, date)
    if (!localTime) return planWithoutRules(frame, 'An EXDATE is not a date this engine can place.')
    if (localTime.dayOnly) plan.removedDays.add(floorDay(localTime.wall))
    else plan.removed.add(localTime.wall)
  }
  for (const date of reading.rdates) {
    const localTime = localTimeOfKey(frame, date)
    if (!localTime) return planWithoutRules(frame, 'An RDATE is not a date this engine can place.')
    plan.added.push(localTime.wall)
  }
  plan.rules = reading.rules.map((rule) => ({ rule, end: endOf(rule, frame) }))
  return plan
}

function planWithoutRules({ startWall }: PlanFrame, reason: string | null): RepeatPlan {
  return { startWall, reason, rules: [], added: [], removed: new Set(), removedDays: new Set() }
}

function endOf(rule: RepeatRule, frame: PlanFrame): RuleEnd {
  if (rule.count !== null) return lastCounted(rule, frame.startWall, rule.count)
  const localTime = rule.until === null ? null : localTimeOfKey(frame, rule.until)
  if (!localTime) return { kind: 'never' }
  // An end given as a day includes that whole day.
  return {
    kind: 'at',
    wall: localTime.dayOnly ? floorDay(localTime.wall) + DAY_MS - 1000 : localTime.wall,
  }
}

function lastCounted(rule: RepeatRule, start: number, count: number): RuleEnd {
  const startIsExtra = occurrencesOfRule(rule, start, start, start)?.length === 0
  let remaining = startIsExtra ? count - 1 : count
  if (remaining === 0) return { kind: 'at', wall: start }
  let from = start
  const end = Math.min(start + MAX_COUNTED_MS, MAX_WALL_MS)
  for (let span = DAY_MS; from <= end; span *= 2) {
    const to = Math.min(from + span - 1, end)
    const walls = occurrencesOfRule(rule, start, from, to)
    if (!walls) return { kind: 'uncounted', knownUntil: from - 1 }
    const last = walls[remaining - 1]
    if (last !== undefined) return { kind: 'at', wall: last }
    remaining -= walls.length
    from = to + 1
  }
  return { kind: 'uncounted', knownUntil: end }
}
