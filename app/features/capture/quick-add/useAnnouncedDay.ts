import { useDebounced } from '@fendles/app/base/frame/useDebounced'
import { useAnnouncement } from '@fendles/design/messages/useAnnouncement'

/** Half a word can mean another day, so the day is only announced after the person has stopped typing. */
const TYPING_PAUSE_MS = 700

/** Tells screen readers which day was found in the typed text. Null says nothing. */
export function useAnnouncedDay(label: string | null): void {
  useAnnouncement(useDebounced(label, TYPING_PAUSE_MS))
}
