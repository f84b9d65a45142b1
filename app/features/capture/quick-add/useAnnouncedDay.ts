import { useDebounced } from '@fendles/app/base/frame/useDebounced'
import { useAnnouncement } from '@fendles/design/messages/useAnnouncement'
import { repeatChipLabel } from '../chips/repeatChipLabel'

/** Half a word can mean another day, so the day is only announced after the person has stopped typing. */
const TYPING_PAUSE_MS = 700

type Repeat = { repeat: string | null; saysRepeat: boolean }

/**
 * Tells screen readers which day was found in the typed text, and whether it will repeat if the text says so. Null says
 * nothing.
 */
export function useAnnouncedDay(day: string | null, { repeat, saysRepeat }: Repeat): void {
  const label = day && saysRepeat ? `${day}. ${repeatChipLabel(repeat, saysRepeat)}` : day
  useAnnouncement(useDebounced(label, TYPING_PAUSE_MS))
}
