import { answerMarkdown, withoutCitationTags } from '@fendles/core/chat/citationTags'
import { threadTitle } from '@fendles/core/chat/threadTitle'
import type { NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { nextTurn } from '../jobs/nextTurn'
import { yieldToRequests } from '../jobs/yieldToRequests'
import { chat_attachments, chat_threads, chat_turns } from '../storage/serverTables'
import type { ExportedLibrary } from './exportedLibrary'
import { markdownOf, plain } from './markdownBlocks'

export type Conversation = {
  title: string
  createdAt: string
  changedAt: string
  turns: {
    question: string
    /** The name of the attached file. */
    file: string | null
    askedAt: string
    answer: string
  }[]
}

/** Leaves out conversations without a title, because nothing has been asked in them yet. */
export async function* conversations({
  rows,
  checkSession,
}: ExportedLibrary): AsyncGenerator<Conversation> {
  const isExported = (id: NoteId) =>
    rows.idsWhere(notes, Sql`"id" = ? AND "deleted_at" IS NULL`, id).length > 0
  for (const id of rows.idsWhere(chat_threads, Sql`"title" IS NOT NULL`)) {
    await yieldToRequests()
    checkSession()
    const thread = rows.find(chat_threads, id)
    if (!thread) continue
    yield {
      title: threadTitle(thread),
      createdAt: thread.created_at,
      changedAt: thread.updated_at,
      turns: rows
        .where(chat_turns, Sql`"thread_id" = ? AND "question" IS NOT NULL`, id)
        .sort((a, b) => a.position - b.position)
        .map(({ id: turnId, question, asked_at, answer }) => ({
          question: question ?? '',
          file: rows.find(chat_attachments, turnId)?.name ?? null,
          askedAt: asked_at,
          answer: answerMarkdown(withoutCitationTags(answer, isExported), { isStreaming: false }),
        })),
    }
  }
}

export async function conversationText({ turns }: Conversation): Promise<string> {
  const texts: string[] = []
  for (const { question, file, answer } of turns) {
    await nextTurn()
    const lines = [...question.split('\n'), ...(file ? [`(${file})`] : [])].map(plain)
    texts.push(markdownOf([{ type: 'quote', lines }]), answer.trim())
  }
  return texts.filter(Boolean).join('\n\n')
}
