import { factLine } from '@fendles/core/wording/factLine'

/** "March 2, 2026 at 9:41 AM", in the person's locale. Null for an invalid time. */
export function noteDateLine(time: string, zone: string, locale?: string): string | null {
  const moment = new Date(time)
  if (Number.isNaN(moment.getTime())) return null
  const style = { dateStyle: 'long', timeStyle: 'short', timeZone: zone } as const
  return new Intl.DateTimeFormat(locale, style).format(moment)
}

export function noteDateLineWithState(
  note: { createdAt: string; status: string },
  zone: string,
  locale?: string,
): string {
  const date = noteDateLine(note.createdAt, zone, locale)
  return factLine([date, note.status === 'archived' && 'Archived']) ?? ''
}
