import {
  isWholeDay,
  moveToDay,
  setEndDay,
  setEndMinute,
  setStartMinute,
  type WhenSpan,
} from './whenSpan'
import { minuteClockWording, shortDayWording } from './whenWording'

/** The sheet for an event's time shows each of these as a pill. Tapping it opens a calendar or a time picker. */
export type WhenField = 'startDay' | 'startTime' | 'endDay' | 'endTime'

export const WHEN_SHEET_WORDING = {
  title: 'When',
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

export function pickerKind(field: WhenField): 'date' | 'time' {
  return field === 'startDay' || field === 'endDay' ? 'date' : 'time'
}

export function fieldStillThere(span: WhenSpan, field: WhenField): boolean {
  return pickerKind(field) === 'date' || !isWholeDay(span)
}

export function pillWording(span: WhenSpan, field: WhenField, today: string): string {
  const { day, minute } = pillValue(span, field)
  return pickerKind(field) === 'date' ? shortDayWording(day, today) : minuteClockWording(minute)
}

/** The label for screen readers. */
export function pillLabel(span: WhenSpan, field: WhenField, today: string): string {
  const kind = pickerKind(field) === 'date' ? 'day' : 'time'
  return `${sideLabel(field)}, ${kind}, ${pillWording(span, field, today)}. Change`
}

/** "Starts" or "Ends" */
export function sideLabel(field: WhenField): string {
  return isStart(field) ? WHEN_SHEET_WORDING.starts : WHEN_SHEET_WORDING.ends
}

export function withDay(span: WhenSpan, field: WhenField, day: string): WhenSpan {
  return isStart(field) ? moveToDay(span, day) : setEndDay(span, day)
}

export function withMinute(span: WhenSpan, field: WhenField, minute: number): WhenSpan {
  return isStart(field) ? setStartMinute(span, minute) : setEndMinute(span, minute)
}

export function pillValue(span: WhenSpan, field: WhenField): { day: string; minute: number } {
  return isStart(field)
    ? { day: span.startDay, minute: span.startMinute ?? 0 }
    : { day: span.endDay, minute: span.endMinute ?? 0 }
}

function isStart(field: WhenField): boolean {
  return field === 'startDay' || field === 'startTime'
}
