import { NAME_MAX_LENGTH } from '@fendles/core/limits/limits'
import { cutText } from '@fendles/core/values/cutText'
import type { ChatAttachment } from '@fendles/core/wire/chat'
import type { AccountRows } from '../storage/accountRows'
import { chat_attachment_contents, chat_attachments } from '../storage/serverTables'

/** Longer texts are cut, because a model reads them with each question. */
export const MAX_ATTACHED_LENGTH = 200_000

type TurnKey = { id: string; thread_id: string }

/** The file itself is only kept until its text has been read. */
export function storeAttachment(
  rows: AccountRows,
  turn: TurnKey,
  attachment: ChatAttachment,
): void {
  const { kind, name } = attachment
  rows.save(chat_attachments, { ...turn, kind, name: cutText(name, NAME_MAX_LENGTH) })
  const contents =
    attachment.kind === 'text'
      ? { words: cutText(attachment.text, MAX_ATTACHED_LENGTH) }
      : { media_type: attachment.mediaType, file: Buffer.from(attachment.data, 'base64') }
  rows.save(chat_attachment_contents, { ...turn, ...contents })
}

/**
 * Copies the file of an earlier turn whose question is asked again. Otherwise the answer would use the latest file of
 * the conversation.
 */
export function copyAttachment(rows: AccountRows, turn: TurnKey, earlierId: string): void {
  for (const table of [chat_attachments, chat_attachment_contents]) {
    const earlier = rows.find(table, earlierId)
    if (earlier?.thread_id === turn.thread_id) rows.save(table, { ...earlier, ...turn })
  }
}
