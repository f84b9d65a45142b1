import type { ShareEnd } from '../wire/sharing'
import { count } from '../wording/count'
import { type Decision, decision } from '../wording/decision'
import { fendleNameWording, firstNameOf, namesWording, ownersFendleWording } from './sharingWording'

// Texts for a person who lost access to a note or fendle, or is about to leave one.

/** `note` is "this note" on the note's own page, and "a note" elsewhere. */
export function noteEndedWording(
  reason: ShareEnd,
  ownerName: string | null,
  note = 'this note',
): string {
  const owner = firstNameOf(ownerName)
  switch (reason) {
    case 'left':
      return `You left ${note}.`
    case 'removed':
      return `${owner} removed you from ${note}.`
    case 'stopped':
      return `${owner} stopped sharing ${note} with you.`
    case 'deleted':
      return `${owner} deleted ${note}.`
  }
}

/** `takeOffLabel` is for the button that removes the person's own notes from the fendle. Null for no button. */
type Notice = { words: string; takeOffLabel: string | null }

/**
 * `notes` is how many of the person's notes are still on the fendle, `notesThen` how many there were when access
 * ended.
 */
export function lostFendleNotice(lost: {
  reason: ShareEnd
  owner: string | null
  fendle: string | null
  notes: number
  notesThen: number
}): Notice {
  const { reason, notes, notesThen } = lost
  const owner = firstNameOf(lost.owner)
  const fendle = fendleNameWording(lost.fendle)
  const home = notesThen > 0 ? ` ${yourNotesAre(notesThen)} in your library.` : ''
  switch (reason) {
    case 'left':
      return withNotesLeft(`You left ${fendle}.`, notes)
    case 'removed':
      return withNotesLeft(`${owner} removed you from ${fendle}.`, notes)
    case 'stopped':
      return { words: `${owner} stopped sharing ${fendle} with you.${home}`, takeOffLabel: null }
    case 'deleted': {
      const name = lost.fendle?.trim()
      const what = name ? `the fendle ${name}` : 'a fendle shared with you'
      return { words: `${owner} deleted ${what}.${home}`, takeOffLabel: null }
    }
  }
}

function withNotesLeft(words: string, notes: number): Notice {
  if (notes === 0) return { words, takeOffLabel: null }
  return { words: `${words} ${notesLeftWording(notes)}.`, takeOffLabel: takeOffWording(notes) }
}

export const notesLeftWording = (notes: number) => `${yourNotesAre(notes)} still on it`

const yourNotesAre = (notes: number) => `Your ${count(notes, 'note')} ${notes === 1 ? 'is' : 'are'}`

const takeOffWording = (notes: number) => (notes === 1 ? 'Take it off' : 'Take them off')

/** Says who can still see the notes that a person didn't take with them when they left a fendle. */
export function keptNotesLine(kept: {
  owner: string | null
  others: readonly (string | null)[]
  fendle: string | null
  notes: number
}): Notice {
  const { owner, others, fendle, notes } = kept
  const names = new Set([owner, ...others].map(firstNameOf))
  const where = `On ${ownersFendleWording(owner)} ${fendleNameWording(fendle)}.`
  return {
    words: `${where} ${namesWording([...names])} can see ${notes === 1 ? 'it' : 'them'}.`,
    takeOffLabel: takeOffWording(notes),
  }
}

/** `stillOnFendle` is a shared fendle through which the person can still see the note. */
export function leaveNoteQuestion(note: {
  title: string
  owner: string | null
  stillOnFendle: string | null
}): Decision {
  const title = note.title.trim()
  return decision({
    question: title ? `Leave “${title}”` : 'Leave this note',
    body: note.stillOnFendle
      ? `You will still see it on ${note.stillOnFendle}.`
      : `You will not be able to open it. ${firstNameOf(note.owner)} can invite you again.`,
    confirm: 'Leave',
    destructive: true,
  })
}

type LeaveChoice = { id: 'keep' | 'take' | 'leave'; label: string }

/**
 * Asks a person who leaves a fendle whether to keep their own notes on it. If they can still see the fendle through a
 * parent fendle, `stillIn`, the notes always stay.
 */
export function leaveFendleQuestion(asked: {
  fendle: string | null
  owner: string | null
  notes: number
  stillIn: string | null
}): { title: string; body: string; choices: LeaveChoice[] } {
  const { fendle, owner, notes, stillIn } = asked
  const title = `Leave ${fendleNameWording(fendle)}?`
  if (stillIn !== null) {
    const yours = notes > 0 ? ', and your notes stay on it' : ''
    const body = `You will still see it in ${stillIn}${yours}.`
    return { title, body, choices: [{ id: 'leave', label: 'Leave' }] }
  }
  const body = `You will no longer see ${firstNameOf(owner)}’s notes on it.`
  if (notes === 0) return { title, body, choices: [{ id: 'leave', label: 'Leave' }] }
  const mine = notes === 1 ? 'my note' : `my ${count(notes, 'note')}`
  return {
    title,
    body: `${body} You added ${count(notes, 'note')} to this fendle.`,
    choices: [
      { id: 'keep', label: `Leave, and keep ${mine} on the fendle` },
      { id: 'take', label: `Leave, and take ${mine} with me` },
    ],
  }
}

export const COULD_NOT_COUNT_OWN_NOTES =
  'Couldn’t check whether you added notes to this fendle. Try again.'
