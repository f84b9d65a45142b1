/*
 * Builds the menu for holding a task, as groups of items that depend on its day, today's date, its
 * kind and where it is shown. Menus of open tasks go through a cache, and done tasks get fixed
 * ones.
 */
import { spokenDayWording, weekdayNumberWording } from '../dates/dayWording'
import { MOVE_PRESETS, type MovePreset, presetDayFromKey } from './taskMove'

const ITEM_TITLES = {
  pickDay: 'Pick a date…',
  today: 'Today',
  tomorrow: 'Tomorrow',
  weekend: 'This weekend',
  nextWeek: 'Next week',
  noDate: 'No date',
  makeOwnTask: 'Make its own task',
  delete: 'Delete',
} as const

/**
 * `day` is null both for "noDate" and for items that set no date, so callers have to go by `id`.
 */
export type HoldMenuItem = {
  id: keyof typeof ITEM_TITLES
  title: string
  subtitle: string | null
  spokenLabel: string
  destructive: boolean
  /** The due date that the item sets, if any. */
  day: string | null
}

type HoldMenuGroups = readonly (readonly HoldMenuItem[])[]

export type HoldMenuInput = {
  dayKey: string | null
  todayKey: string
  done: boolean
  kind?: 'task' | 'subtask'
  shownIn?: 'list' | 'taskPage'
}

/**
 * Runs while the module loads, so it must stay below `ITEM_TITLES`, which `item` reads.
 */
const DELETE = item('delete', { destructive: true })
const NO_GROUPS: HoldMenuGroups = Object.freeze([])
const DELETE_ONLY: HoldMenuGroups = Object.freeze([Object.freeze([DELETE])])

/** A cache, because many rows of a list have the same menu. */
const MAX_CACHED_MENUS = 256
const cache = new Map<string, HoldMenuGroups>()

export function holdMenuGroups(input: HoldMenuInput): HoldMenuGroups {
  const { dayKey, todayKey, done, kind = 'task', shownIn = 'list' } = input
  // Done tasks can't be moved. Only the task's page has a menu for them, for deleting subtasks.
  if (done) return kind === 'subtask' && shownIn === 'taskPage' ? DELETE_ONLY : NO_GROUPS
  // Includes today's key, so yesterday's menus aren't reused after midnight.
  const key = [kind, shownIn, dayKey ?? '', todayKey].join('|')
  const cached = cache.get(key)
  if (cached) return cached

  const groups = [
    presetItems(dayKey, todayKey),
    [item('pickDay', { spokenLabel: 'Pick a date' }), ...(dayKey ? [item('noDate')] : [])],
    kind === 'subtask' ? [item('makeOwnTask')] : [],
    [DELETE],
  ].filter((items) => items.length > 0)
  // Empties the whole cache before adding, so it holds at most 256 menus. Callers share the cached
  // arrays and must not change them.
  if (cache.size >= MAX_CACHED_MENUS) cache.clear()
  cache.set(key, groups)
  return groups
}

export function holdMenuItems(groups: HoldMenuGroups): HoldMenuItem[] {
  return groups.flat()
}

function presetItems(dayKey: string | null, todayKey: string): HoldMenuItem[] {
  // Starting with the task's own day leaves out a move that changes nothing. A task due on
  // Saturday 16, seen on Friday 15, loses both "tomorrow" and "weekend".
  const taken = new Set([dayKey])
  return MOVE_PRESETS.flatMap((preset) => {
    const day = presetDayFromKey(preset, todayKey)
    if (taken.has(day)) return []
    taken.add(day)
    return [presetItem(preset, day, todayKey)]
  })
}

function presetItem(preset: MovePreset, day: string, todayKey: string): HoldMenuItem {
  if (preset === 'today') return item(preset, { day })
  const date = spokenDayWording(day, todayKey)
  return item(preset, {
    subtitle: weekdayNumberWording({ key: day, time: null }),
    spokenLabel: date ? `${ITEM_TITLES[preset]}, ${date}` : ITEM_TITLES[preset],
    day,
  })
}

/**
 * `details` is spread last, so it can replace any default, such as the spoken label of "pickDay",
 * which drops the ellipsis.
 */
function item(id: HoldMenuItem['id'], details: Partial<HoldMenuItem> = {}): HoldMenuItem {
  const title = ITEM_TITLES[id]
  return {
    id,
    title,
    subtitle: null,
    spokenLabel: title,
    destructive: false,
    day: null,
    ...details,
  }
}
