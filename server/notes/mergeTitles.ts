import { NAME_MAX_LENGTH } from '@fendles/core/limits/limits'
import { writeTexts } from '@fendles/core/note-document/writeTexts'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import type { NoteTextExchangeRequest } from '@fendles/core/wire/noteTextExchange'
import type * as Y from 'yjs'
import { changesTouch, mergeLine } from '../operations/mergeLine'
import { mergeSides } from '../operations/merging/mergeSides'

type Sides = {
  /** The title before the device's update. */
  stored: string
  change: NonNullable<NoteTextExchangeRequest['title']>
  isByModel: boolean
  /** Whether the device's title is older than the stored one. False if either time isn't known. */
  isOlder: boolean
}

/**
 * Merges two titles that people wrote independently. Yjs would mix them letter by letter. Instead,
 * the result has the words of both if they can be combined, otherwise the later title wins and the
 * other one is lost. An AI model's title is replaced.
 */
export function mergeTitles(document: Y.Doc, { stored, change, isByModel, isOlder }: Sides): void {
  const { base, wanted } = change
  const merged = document.getText('title').toString()
  // A resent update changes nothing, because its title has already been merged.
  const isNew = merged !== stored
  if (!isNew || stored === base || wanted === base) return
  // Without `hasWaited`, the title was sent while the person was typing. People who type at the
  // same time see each other's letters, so Yjs's mix of them stays.
  if (!isByModel && !change.hasWaited) {
    if (base === '') separateTitles(document, stored, wanted)
    return
  }
  // If the changes are in different places, Yjs has already merged them correctly. `base` can't show that: if the device
  // never received the server's last answer, it sends the same letters again, and `stored` already has them.
  if (!isByModel && !changesTouch({ base: merged, stored, wanted })) return
  const later = isOlder ? stored : wanted
  const title = isByModel ? wanted : titleOfBoth({ base, stored, wanted }) || later
  writeTexts(document, 'old-build', { title: diffToEdits(merged, title), body: [] })
}

/** Adds a space between two titles that were begun at the same time, so that their words stay readable. */
function separateTitles(document: Y.Doc, one: string, other: string): void {
  const merged = document.getText('title').toString()
  if (merged !== one + other && merged !== other + one) return
  const at = merged === one + other ? one.length : other.length
  if (!/\S\S/.test(merged.slice(at - 1, at + 1))) return
  writeTexts(document, 'split', { title: [{ from: at, to: at, insert: ' ' }], body: [] })
}

/** Null if the titles can't be combined. */
function titleOfBoth(line: { base: string; stored: string; wanted: string }): string | null {
  // A person who cleared the title hadn't seen the new one, so the new one stays.
  if (line.wanted === '' || line.stored === '') return line.wanted || line.stored
  const areShort = Object.values(line).every((title) => title.length <= NAME_MAX_LENGTH)
  return areShort ? mergeLine({ merge: mergeSides }, line) : null
}
