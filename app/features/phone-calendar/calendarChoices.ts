import {
  type PhoneCalendarChoice,
  shownWritableCalendars,
} from '@fendles/client/phone-calendar/calendarsForNewEvents'
import type { ConnectionSettings } from '@fendles/core/wire/calendarConnection'

const LOCKED_HINT = 'You change this on your other iPhone.'

export function spokenSwitch({ name, readOnly }: PhoneCalendarChoice, isLocked: boolean): string {
  const parts = [`Show ${spokenName(name)} in Fendles.`]
  if (readOnly) parts.push('Fendles can’t edit it.')
  if (isLocked) parts.push(LOCKED_HINT)
  return parts.join(' ')
}

export function spokenChoice(title: string, value: string, isLocked: boolean): string {
  return `${title}: ${value}${isLocked ? `. ${LOCKED_HINT}` : ''}`
}

/** Removes the punctuation at the end of the name, because the sentence continues after it. */
function spokenName(name: string): string {
  return name.replace(/[.…!?]+\s*$/, '') || name
}

/** The value for "no calendar". Real calendars always have an id. */
export const NO_CALENDAR = ''

type SendToChoice = {
  value: string
  label: string
  colour: string | null
  spokenLabel: string
}

export function sendToChoices(settings: ConnectionSettings): SendToChoice[] {
  const off = {
    value: NO_CALENDAR,
    label: 'Off',
    colour: null,
    spokenLabel: 'Off. Fendles events stay in Fendles.',
  }
  const calendars = shownWritableCalendars(settings).map(({ id, name, colour }) => ({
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
