import { clockOf } from '../../people/personClock'
import type { Turn } from '../turns'
import type { ChangeRequest } from './changeRequest'
import { readDay } from './planChange'

/**
 * Can be missing if the message points at notes, because picking a note removes it from the text:
 * "File @Tap, @Hose and @Soil under Garden" arrives as "File, and under Garden".
 */
const THIS = '(?:(?<said>this|it|this note) |and )?'

// The phrase must be the whole message: "How do I file this under taxes?" changes nothing.
const FILE = new RegExp(`^file,* ${THIS}under (?<fendle>.+)$`, 'i')
const PLAN = new RegExp(`^plan,* ${THIS}for (?<when>.+)$`, 'i')
const MAKE_NOTE = /^make a note:\s*(.+)$/is
const MAKE_FENDLE = /^make a (?:new )?fendle(?<called>(?: called| named)?:?) (?<name>.+)$/i

/**
 * Words that can only begin a name if they are capitalized: "Make a fendle for my trips" gives no
 * name, but "Make a fendle For Juno" does.
 */
const NO_NAME =
  /^(?:about|after|again|and|as|before|called|first|for|from|if|in|instead|later|like|named|now|of|or|out|so|that|to|today|tomorrow|under|when|where|with)\b/
/**
 * Text that goes on after the name: "Make a fendle Boats and file this there", "… Boats, but not yet", "… Boats under
 * Garden".
 */
const MORE_THAN_A_NAME =
  /["“”„«»]|\s(?:but|if|inside|into|then|under|unless|until|when)\s|\sfor me$|\p{L}{4}[.!?;]\s|(?:[,.;]|\sand)\s+(?:add|archive|delete|file|make|merge|move|plan|put|share)\s/u
const QUOTED = /^[“"'‘„«]([^“”"„«»]+)[”"'’“»]$/
/** A letter, digit or emoji. The "…" that people may copy from our examples has none. */
const SAYS_SOMETHING = /[\p{L}\p{N}\p{Extended_Pictographic}]/u

/** Null unless the whole message is one of a few known phrases. */
export function parseCommand({
  rows,
  question,
}: Pick<Turn, 'rows' | 'question'>): ChangeRequest | null {
  const text = question.content.trim().replace(/^please,? /i, '')
  const note = MAKE_NOTE.exec(text)?.[1]
  if (note && SAYS_SOMETHING.test(note))
    return { kind: 'make_note', text: note.trim(), fendle: null }
  if (text.includes('\n') || text.endsWith('?')) return null

  const request = text.replace(/(?:,? please)?[.!]*$/i, '')
  const pointsAtNotes = Boolean(question.referencedItemIds?.length)
  const { fendle, said: saidToFile } = FILE.exec(request)?.groups ?? {}
  if (fendle && (saidToFile || pointsAtNotes)) {
    return { kind: 'file', notes: 'this', fendle: unquoted(fendle) }
  }
  const { when, said: saidToPlan } = PLAN.exec(request)?.groups ?? {}
  // "Plan for the party" is a question about the notes.
  if (when && (saidToPlan || (pointsAtNotes && readDay(clockOf(rows), when)))) {
    return { kind: 'plan', notes: 'this', when }
  }
  const { name = '', called = '' } = MAKE_FENDLE.exec(request)?.groups ?? {}
  const isName = QUOTED.test(name) || !MORE_THAN_A_NAME.test(name)
  if (!isName || !SAYS_SOMETHING.test(name) || (called === '' && NO_NAME.test(name))) return null
  return { kind: 'make_fendle', name: unquoted(name), inside: null }
}

function unquoted(name: string): string {
  return QUOTED.exec(name.trim())?.[1] ?? name.trim()
}
