import type { ChatThreadsState } from '@fendles/core/chat/threadGroups'
import { dayMonthToken } from '@fendles/core/dates/dayWording'
import { dayDiffInZone } from '@fendles/core/dates/zones'
import { SEPARATOR } from '@fendles/core/wording/typography'

const MAX_CHIPS = 3
const MAX_TOPIC_LENGTH = 22

type RecentStrip = { chips: { id: string; label: string }[] }

/** Chips for recent conversations. If they can't be loaded, only the "All" button is shown. */
export function recentStrip(state: ChatThreadsState, now: Date, zone: string): RecentStrip | null {
  if (state.kind === 'loading' || state.kind === 'empty') return null
  const rows = state.kind === 'threads' ? state.rows : []
  const chips = rows.slice(0, MAX_CHIPS).map(({ id, title, timeAt }) => ({
    id,
    label: firstWords(title) + SEPARATOR + chipWhen(timeAt, now, zone),
  }))
  return { chips }
}

function chipWhen(time: string, now: Date, zone: string): string {
  const days = dayDiffInZone(time, now, zone)
  if (days <= 0) return 'Today'
  if (days === 1) return 'Yesterday'
  if (days > 6) return dayMonthToken(time, now, zone)
  return new Date(time).toLocaleDateString('en-US', { weekday: 'short', timeZone: zone })
}

/** Questions often begin with the same words, which would fill the chip. */
const OPENING =
  /^(?:what (?:did I (?:save|write)|do I know) about|(?:when|where|who|what)(?:['’]s| is| are)) /i

/** As many whole words as fit, but at least one. */
function firstWords(title: string): string {
  const topic = title.replace(OPENING, '').replace(/\?$/, '')
  const [first = '', ...others] = topic.trim().split(/\s+/)
  let words = first
  for (const word of others) {
    if (words.length + 1 + word.length > MAX_TOPIC_LENGTH) break
    words += ` ${word}`
  }
  return words
}
