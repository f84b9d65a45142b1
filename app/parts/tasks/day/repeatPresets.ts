import { comingDayWording } from '@fendles/core/dates/dayWording'
import { describeRecurrence, firstDayOfRepeat } from '@fendles/core/tasks/taskRepeat'
import { startWithCapital } from '@fendles/core/values/startWithCapital'

type RepeatPreset = { rule: string; label: string }

const REPEAT_PRESETS: readonly RepeatPreset[] = [
  { rule: 'FREQ=DAILY;INTERVAL=1', label: 'Every day' },
  { rule: 'FREQ=WEEKLY;INTERVAL=1;BYDAY=MO,TU,WE,TH,FR', label: 'Every weekday' },
  { rule: 'FREQ=WEEKLY;INTERVAL=1', label: 'Every week' },
  { rule: 'FREQ=WEEKLY;INTERVAL=2', label: 'Every 2 weeks' },
  { rule: 'FREQ=MONTHLY;INTERVAL=1', label: 'Every month' },
  { rule: 'FREQ=MONTHLY;INTERVAL=12', label: 'Every year' },
]

/** Includes the current rule if it isn't a preset. It replaces a preset with the same label. */
export function repeatChoices(rule: string | null): readonly RepeatPreset[] {
  const label = taskRepeatWording(rule)
  const isKnown = REPEAT_PRESETS.some((preset) => preset.rule === rule)
  return rule === null || label === null || isKnown
    ? REPEAT_PRESETS
    : [{ rule, label }, ...REPEAT_PRESETS.filter((preset) => preset.label !== label)]
}

/** "Every Monday". Null for a rule that can't be parsed. */
export function taskRepeatWording(rule: string | null): string | null {
  const wording = rule && describeRecurrence(rule)
  return wording ? startWithCapital(wording) : null
}

/** The day on which a repeat starts if the task has no due date yet: "Today", "Mon 9". */
export function repeatStart(rule: string, today: string): string | null {
  const key = firstDayOfRepeat(rule, today)
  return key && comingDayWording({ key, time: null }, today)
}
