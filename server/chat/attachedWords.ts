import { mkdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { newId } from '@fendles/core/ids/recordId'
import { cutText } from '@fendles/core/values/cutText'
import type { ChatAttachment } from '@fendles/core/wire/chat'
import type { ServerContext } from '../context'
import { incomingFolder } from '../files/filePaths'
import { readApart } from '../files/reading/fileReader'
import { MOST_LETTERS } from '../files/reading/fileReading'
import { lookAtPicture } from '../files/reading/lookAtPicture'
import { chat_attachments, chat_turns } from '../storage/serverTables'
import type { Turn } from './turns'

export type AttachedWords = {
  name: string
  /** Whether it came with this question, or with the same one before. */
  isAsked: boolean
} & ({ words: string } | { problem: string })

type Context = Pick<ServerContext, 'settings' | 'ai'>

/**
 * What stands in the file of a question, or in the last one of its conversation: who asks again, or asks
 * on, doesn't attach it anew.
 */
export async function readAttached(context: Context, turn: Turn): Promise<AttachedWords | null> {
  const { rows, id, threadId, question } = turn
  const latest = { order: 'rowid DESC', most: 1 }
  const [last] = rows.first(chat_attachments, latest, '"thread_id" = ?', threadId)
  const stored = rows.find(chat_attachments, id) ?? last
  if (!stored) return null
  const isAsked = rows.find(chat_turns, stored.id)?.question === question.content
  const attached = { name: stored.name, isAsked }
  if (stored.words !== null || stored.file === null) {
    return { ...attached, words: stored.words ?? '' }
  }
  const reading = await readFile(context, turn, JSON.parse(stored.file))
  if ('problem' in reading) return { ...attached, problem: reading.problem }
  const words = cutText(reading.words, MOST_LETTERS)
  rows.update(chat_attachments, stored.id, { words, file: null })
  return { ...attached, words }
}

type File = Exclude<ChatAttachment, { kind: 'text' }>

async function readFile(
  { settings, ai }: Context,
  { rows, stopped }: Turn,
  { mediaType: mime, data }: File,
): Promise<{ words: string } | { problem: string }> {
  const folder = incomingFolder(settings.dataFolder)
  await mkdir(folder, { recursive: true })
  const path = join(folder, newId())
  try {
    const bytes = Buffer.from(data, 'base64')
    await writeFile(path, bytes)
    const reading = await readApart(rows.account, { path, mime }, stopped)
    if ('words' in reading && reading.words !== '') return reading
    const picture = { mime, path, announced: null, received: null }
    const seen = ai && (await lookAtPicture(ai, picture, stopped))
    if (seen) return { words: [seen.words, seen.description].filter(Boolean).join('\n') }
    return reading
  } finally {
    await rm(path, { force: true })
  }
}
