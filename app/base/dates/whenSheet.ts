import { formatDayKey, parseDayKey } from '@fendles/core/dates/dayKeys'
import { isDayKey } from '@fendles/core/dates/zones'
import {
  isWholeDay,
  moveToDay,
  setEndDay,
  setEndMinute,
  setStartMinute,
  type WhenSpan,
} from './whenSpan'
import { minuteClockWording, shortDayWording } from './whenWording'

/** The pills of the when sheet. */
export type WhenField = 'startDay' | 'startTime' | 'endDay' | 'endTime'

const WHEN_SHEET_WORDING = {
  title: 'When',
  moveTitle: 'Move to another day',
  done: 'Done',
  wholeDay: 'Whole day',
  starts: 'Starts',
  ends: 'Ends',
}

export function fieldsOf(span: WhenSpan): { starts: WhenField[]; ends: WhenField[] } {
  return isWholeDay(span)
    ? { starts: ['startDay'], ends: ['endDay'] }
    : { starts: ['startDay', 'startTime'], ends: ['endDay', 'endTime'] }
}

export function openingField(span: WhenSpan, mode: 'day' | 'time'): WhenField {
  return mode === 'time' && !isWholeDay(span) ? 'startTime' : 'startDay'
}

function pickerKind(field: WhenField): 'date' | 'time' {
  return field === 'startDay' || field === 'endDay' ? 'date' : 'time'
}

export function fieldStillThere(span: WhenSpan, field: WhenField): boolean {
  return pickerKind(field) === 'date' || !isWholeDay(span)
}

function pillWording(span: WhenSpan, field: WhenField, today: string): string {
  const { day, minute } = pillValue(span, field)
  return pickerKind(field) === 'date' ? shortDayWording(day, today) : minuteClockWording(minute)
}

/** For reading aloud. */
export function pillLabel(span: WhenSpan, field: WhenField, today: string): string {
  const { starts, ends } = WHEN_SHEET_WORDING
  const side = isStart(field) ? starts : ends
  const kind = pickerKind(field) === 'date' ? 'day' : 'time'
  return `${side}, ${kind}, ${pillWording(span, field, today)}. Change`
}

/** The value of a pill as the phone's pickers take it: a date on the device's own clock. */
export function carrierFor(span: WhenSpan, field: WhenField): Date {
  const { day, minute } = pillValue(span, field)
  const carrier = parseDayKey(day)
  if (pickerKind(field) === 'time') carrier.setHours(Math.floor(minute / 60), minute % 60)
  return carrier
}

/** The span with the value that a picker gave back. */
export function applyPicked(span: WhenSpan, field: WhenField, picked: Date): WhenSpan {
  const day = formatDayKey(picked)
  // A date typed into a browser's picker passes through years such as 20245.
  if (!isDayKey(day)) return span
  const minute = picked.getHours() * 60 + picked.getMinutes()
  switch (field) {
    case 'startDay':
      return moveToDay(span, day)
    case 'startTime':
      return setStartMinute(span, minute)
    case 'endDay':
      return setEndDay(span, day)
    case 'endTime':
      return setEndMinute(span, minute)
  }
}

export function moveDayEdit(span: WhenSpan, picked: Date): WhenSpan {
  return applyPicked(span, 'startDay', picked)
}

function pillValue(span: WhenSpan, field: WhenField): { day: string; minute: number } {
  return isStart(field)
    ? { day: span.startDay, minute: span.startMinute ?? 0 }
    : { day: span.endDay, minute: span.endMinute ?? 0 }
}

function isStart(field: WhenField): boolean {
  return field === 'startDay' || field === 'startTime'
}
