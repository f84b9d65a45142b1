import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { chatCitationSchema } from '@fendles/core/wire/chatStream'
import type { z } from 'zod'
import { chat_turns } from '../../storage/serverTables'
import type { Turn } from '../turns'

/**
 * The notes that "this" means in a question: those mentioned in the question, or else the note that
 * the previous answer cited, if it cited only one.
 */
export function notesOfQuestion({ rows, id, threadId, question }: Turn): NoteId[] {
  const { referencedItemIds = [] } = question
  if (referencedItemIds.length > 0) return referencedItemIds
  const position = rows.find(chat_turns, id)?.position ?? 0
  const before = Sql`"thread_id" = ? AND "position" < ? AND "question" IS NOT NULL`
  const last = { order: Sql`"position" DESC`, limit: 1 }
  const [turn] = rows.first(chat_turns, last, before, threadId, position)
  const cited: z.infer<typeof chatCitationSchema>[] = JSON.parse(turn?.citations ?? '[]')
  return cited.length === 1 ? cited.map(({ itemId }) => idFrom(itemId)) : []
}
