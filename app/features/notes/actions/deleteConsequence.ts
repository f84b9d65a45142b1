import type { NoteBelongings } from '@fendles/client/reads/noteDeletion'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import { attachmentMime } from '@fendles/core/files/filePaths'
import { plannedAccessWording } from '@fendles/core/sharing/accessWording'
import { count } from '@fendles/core/wording/count'
import { wordList } from '@fendles/core/wording/wordList'

/**
 * "Bo will no longer see this note. Its 2 tasks and 1 photo go with it. The fendle stays." Undefined if there is nothing
 * to mention. `others` are the names of everyone else who sees the note.
 */
export function deleteNoteMessage(
  belongings: NoteBelongings,
  others: readonly (string | null)[],
): string | undefined {
  const emptied: { name: string; parentId: string | null }[] = JSON.parse(belongings.emptiedFendles)
  // Nobody needs to be told that the Inbox stays.
  const isLastOnFendle = emptied.some((fendle) => !isInboxFendle(fendle))
  const lost = others.map((name) => ({ name, notes: 1 }))
  const sentences = [
    plannedAccessWording({ gained: [], lost }),
    describeDeleteConsequence(belongings),
    isLastOnFendle && 'The fendle stays.',
  ]
  return sentences.filter(Boolean).join(' ') || undefined
}

function describeDeleteConsequence(belongings: NoteBelongings): string | null {
  const { taskCount, filenames, recordingCount } = belongings
  const files: (string | null)[] = JSON.parse(filenames)
  // Only photos can be without a file name.
  const types = files.map((name) => (name === null ? 'image/jpeg' : attachmentMime(null, name)))
  const photos = types.filter((type) => type.startsWith('image/')).length
  const videos = types.filter((type) => type.startsWith('video/')).length
  const parts = [
    { n: taskCount, noun: 'task' },
    { n: photos, noun: 'photo' },
    { n: videos, noun: 'video' },
    { n: files.length - photos - videos, noun: 'file' },
    { n: recordingCount, noun: 'recording' },
  ].filter(({ n }) => n > 0)
  if (parts.length === 0) return null

  const list = wordList(parts.map(({ n, noun }) => count(n, noun)))
  const total = parts.reduce((sum, { n }) => sum + n, 0)
  return `Its ${list} ${total === 1 ? 'goes' : 'go'} with it.`
}
