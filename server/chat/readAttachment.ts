import { mkdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { cutText } from '@fendles/core/values/cutText'
import { ProviderUnavailableError } from '../ai/ai'
import type { ServerContext } from '../context'
import { incomingFolder } from '../files/filePaths'
import { describePicture } from '../files/reading/describePicture'
import { readInSeparateProcess } from '../files/reading/fileReader'
import { chat_attachment_contents, chat_attachments, chat_turns } from '../storage/serverTables'
import { MAX_ATTACHED_LENGTH } from './storeAttachment'
import type { Turn } from './turns'

export type AttachmentText = {
  name: string
  /** False if the file was attached to another question. A retry is the same question. */
  isAsked: boolean
} & ({ words: string } | { problem: string })

type Context = Pick<ServerContext, 'settings' | 'ai'>

/**
 * Reads the question's file or, if it has none, the last file in the conversation, because people
 * don't attach a file again for a retry or a follow-up question.
 */
export async function readAttachment(context: Context, turn: Turn): Promise<AttachmentText | null> {
  const { rows, id, threadId, question } = turn
  const latest = { order: Sql`rowid DESC`, limit: 1 }
  const [last] = rows.first(chat_attachments, latest, Sql`"thread_id" = ?`, threadId)
  const stored = rows.find(chat_attachments, id) ?? last
  if (!stored) return null
  const isAsked = rows.find(chat_turns, stored.id)?.question === question.content
  const attached = { name: stored.name, isAsked }
  const contents = rows.find(chat_attachment_contents, stored.id)
  if (!contents?.file) return { ...attached, words: contents?.words ?? '' }
  const reading = await readFile(context, turn, {
    mime: contents.media_type ?? '',
    bytes: contents.file,
  })
  if ('problem' in reading) return { ...attached, problem: reading.problem }
  const words = cutText(reading.words, MAX_ATTACHED_LENGTH)
  rows.update(chat_attachment_contents, stored.id, { words, file: null })
  return { ...attached, words }
}

async function readFile(
  { settings, ai }: Context,
  { rows, stopped }: Turn,
  { mime, bytes }: { mime: string; bytes: Uint8Array },
): Promise<{ words: string } | { problem: string }> {
  const folder = incomingFolder(settings.dataFolder)
  await mkdir(folder, { recursive: true })
  const path = join(folder, newId())
  try {
    await writeFile(path, bytes)
    const reading = await readInSeparateProcess(rows.account, { path, mime }, stopped)
    if ('words' in reading && reading.words !== '') return reading
    const picture = { mime, path, announced: null, received: null, canRetry: true }
    const described = ai && (await describePicture(ai(rows.account), picture, stopped))
    if (described)
      return { words: [described.words, described.description].filter(Boolean).join('\n') }
    return reading
  } catch (error) {
    if (!(error instanceof ProviderUnavailableError)) throw error
    // Not an empty text, because that would be stored, and later questions wouldn't read the picture again.
    return { problem: 'The AI provider didn’t answer. Ask again later.' }
  } finally {
    await rm(path, { force: true })
  }
}
