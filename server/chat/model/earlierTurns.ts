import { withoutCitationTags } from '@fendles/core/chat/citationTags'
import { Sql } from '@fendles/core/schema/sql'
import { cutText } from '@fendles/core/values/cutText'
import { chat_turns } from '../../storage/serverTables'
import type { Turn } from '../turns'

const MAX_TURNS = 5
const MAX_ANSWER_LENGTH = 1500

export function earlierTurns(turn: Turn): { question: string; answer: string }[] {
  return turnsBefore(turn, MAX_TURNS)
    .reverse()
    .map(({ question, answer }) => ({
      question: question ?? '',
      answer: cutText(withoutCitationTags(answer), MAX_ANSWER_LENGTH),
    }))
}

export function lastAnswer(turn: Turn): string {
  return withoutCitationTags(turnsBefore(turn, 1)[0]?.answer ?? '').trim()
}

/** The latest turn comes first. Leaves out turns that were stopped before their question arrived. */
export function turnsBefore({ rows, id, threadId }: Turn, limit: number) {
  const position = rows.find(chat_turns, id)?.position ?? 0
  const before = Sql`"thread_id" = ? AND "position" < ? AND "question" IS NOT NULL`
  const latest = { order: Sql`"position" DESC`, limit }
  return rows.first(chat_turns, latest, before, threadId, position)
}
