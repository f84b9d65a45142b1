import type { Wish } from './wish'

const THIS = '(?:this|it|this note)'

// Each has to be the whole message: "How do I file this under taxes?" changes nothing.
const FILE = new RegExp(`^file ${THIS} under (.+)$`, 'i')
const PLAN = new RegExp(`^plan ${THIS} for (.+)$`, 'i')
const MAKE_NOTE = /^make a note:\s*(.+)$/is
const MAKE_FENDLE = /^make a (?:new )?fendle(?: called| named)?:? (.+)$/i

/** "Make a fendle for my trips" gives no name. */
const NO_NAME = /^(?:for|of|with|about|out|from|in|under|and|or|where|that|to)\b/i
const QUOTED = /^[“"'‘„«](.+)[”"'’“»]$/

/** The change that a message asks for, if it is one of a few phrases and nothing else. */
export function wishInPhrase(message: string): Wish | null {
  const text = message.trim().replace(/^please,? /i, '')
  const note = MAKE_NOTE.exec(text)?.[1]
  if (note) return { kind: 'make_note', text: note.trim(), fendle: null }
  if (text.includes('\n') || text.endsWith('?')) return null

  const said = text.replace(/(?:,? please)?[.!]*$/i, '')
  const fendle = FILE.exec(said)?.[1]
  if (fendle) return { kind: 'file', notes: 'this', fendle: unquoted(fendle) }
  const when = PLAN.exec(said)?.[1]
  if (when) return { kind: 'plan', notes: 'this', when }
  const name = MAKE_FENDLE.exec(said)?.[1]
  if (name && !NO_NAME.test(name))
    return { kind: 'make_fendle', name: unquoted(name), inside: null }
  return null
}

function unquoted(name: string): string {
  return QUOTED.exec(name.trim())?.[1] ?? name.trim()
}
