import {
  calendarsTakingEvents,
  type PhoneCalendarChoice,
} from '@fendles/client/phone-calendar/writableCalendars'
import type { ConnectionSettings } from '@fendles/core/wire/calendarConnection'

// What people choose about the calendars of their phone, in words.

const ELSEWHERE = 'You change this on your other iPhone.'

/** What screen readers say of the switch that shows a calendar. */
export function spokenSwitch({ name, readOnly }: PhoneCalendarChoice, isLocked: boolean): string {
  const parts = [`Show ${spokenName(name)} in Fendles.`]
  if (readOnly) parts.push('Fendles can’t edit it.')
  if (isLocked) parts.push(ELSEWHERE)
  return parts.join(' ')
}

export function spokenChoice(title: string, value: string, isLocked: boolean): string {
  return `${title}: ${value}${isLocked ? `. ${ELSEWHERE}` : ''}`
}

/** Without the mark at its end: a sentence goes on behind it. */
function spokenName(name: string): string {
  return name.replace(/[.…!?]+\s*$/, '') || name
}

/** Stands for no calendar: those of phones have ids. */
export const NO_CALENDAR = ''

type SendToChoice = {
  value: string
  label: string
  /** Null where there is no calendar. */
  colour: string | null
  spokenLabel: string
}

/** The calendars that new events can also go to. */
export function sendToChoices(settings: ConnectionSettings): SendToChoice[] {
  const off = {
    value: NO_CALENDAR,
    label: 'Off',
    colour: null,
    spokenLabel: 'Off. Fendles events stay in Fendles.',
  }
  const calendars = calendarsTakingEvents(settings).map(({ id, name, colour }) => ({
    value: id,
    label: name,
    colour,
    spokenLabel: `${spokenName(name)}. New Fendles events are also made in this calendar.`,
  }))
  return [off, ...calendars]
}

type DeleteThere = ConnectionSettings['deleteThere']

export const DELETE_THERE_CHOICES: { value: DeleteThere; label: string; detail: string }[] = [
  { value: 'ask', label: 'Ask me', detail: 'Asks each time' },
  { value: 'always', label: 'Always', detail: 'Deletes it in Apple Calendar too.' },
  { value: 'never', label: 'Never', detail: 'Stays in Apple Calendar.' },
]
