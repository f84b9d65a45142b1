type EventSubLine = { kind: 'place' | 'fendle'; text: string }

export function eventSubLine(event: {
  placeName?: string | null
  fendle?: { name: string } | null
}): EventSubLine | null {
  const place = event.placeName?.trim()
  if (place) return { kind: 'place', text: place }
  const fendle = event.fendle?.name.trim()
  return fendle ? { kind: 'fendle', text: fendle } : null
}

/** An event as text for screen readers. */
export function eventSpoken(
  title: string,
  subLine: EventSubLine | null,
  time: string | null,
): string {
  const where = subLine?.kind === 'place' ? `at ${subLine.text}` : subLine?.text
  return [title, where, time].filter(Boolean).join(', ')
}
