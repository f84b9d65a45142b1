import { readEventLine } from '@fendles/app/base/dates/readEventLine'
import { timedSpan, type WhenSpan, wholeDaySpan } from '@fendles/app/base/dates/whenSpan'
import { chipWording } from '@fendles/app/base/dates/whenWording'
import type { EventStart } from '@fendles/app/parts/capture/quickAddBox'
import type { UnfinishedEvent } from '@fendles/client/writes/events/unfinishedEventStore'
import type { PhraseRange } from '@fendles/core/dates/phrases/phraseRanges'
import { withoutPhrase } from '@fendles/core/dates/phrases/withoutPhrase'
import { startWithCapital } from '@fendles/core/values/startWithCapital'

export type EventDraft = UnfinishedEvent

export const EMPTY_EVENT: EventDraft = {
  text: '',
  dropped: [],
  writtenAt: 0,
  picked: null,
  placeId: null,
}

export type EventReading = {
  /** The highlighted words, which say when the event is. */
  lit: PhraseRange[]
  span: WhenSpan
  /** The time as text. */
  when: string
  /** Whether the text says that the event repeats. Only one is saved. */
  saysRepeat: boolean
  /** Null while there is nothing to save. */
  name: string | null
}

export type EventContext = { today: string; zone: string; start: EventStart }

/** Works out the event that would be saved. */
export function readEventDraft(draft: EventDraft, context: EventContext): EventReading {
  const { today, zone, start } = context
  const { text, picked } = draft
  const startingSpan = picked?.span ?? spanOfStart(start)
  const readTime = readWhen(draft, { zone, startingSpan })
  // `picked.over` is what the text said about the time when the person picked another one.
  const isPicked = picked !== null && picked.over === (readTime?.phrase ?? '')
  const span = (isPicked ? picked.span : readTime?.span) ?? startingSpan ?? wholeDaySpan(today)
  const lit = readTime?.runs ?? []
  const saysRepeat = readTime?.saysRepeat ?? false
  return { lit, span, when: chipWording(span, today), saysRepeat, name: nameOf(text, lit) }
}

/** The picked time applies until the person types a different time into the text. */
export function withSpan(
  draft: EventDraft,
  span: WhenSpan,
  { zone }: Pick<EventContext, 'zone'>,
): EventDraft {
  const readTime = readWhen(draft, { zone, startingSpan: span })
  return { ...draft, picked: { span, over: readTime?.phrase ?? '' } }
}

/** Treats the highlighted words as part of the name, not as a time. */
export function withoutWhen(draft: EventDraft, { lit }: EventReading): EventDraft {
  const words = lit.map(({ start, end }) => draft.text.slice(start, end))
  return { ...draft, dropped: [...draft.dropped, ...words] }
}

function readWhen(
  { text, dropped, writtenAt }: EventDraft,
  context: { zone: string; startingSpan: WhenSpan | null },
) {
  return readEventLine(text, { now: new Date(writtenAt), ignored: dropped, ...context })
}

function spanOfStart({ day, minute }: EventStart): WhenSpan | null {
  if (day === null) return null
  return minute === null ? wholeDaySpan(day) : timedSpan(day, minute)
}

/** These words say when the event is, but also stay in its name: "movie night". */
const TIME_OF_DAY = /^(?:morning|afternoon|evening|night)\b/i

/** The name without the time: "Dinner" for "Dinner Friday at 8". */
function nameOf(text: string, lit: readonly PhraseRange[]): string | null {
  const rest = lit.reduceRight((name, { start, end }) => {
    const [kept = ''] = TIME_OF_DAY.exec(text.slice(start, end)) ?? []
    return withoutPhrase(name, { start: start + kept.length, end })
  }, text)
  return startWithCapital(rest.trim()) || text.trim() || null
}
