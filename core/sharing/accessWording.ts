import { groupBy } from '../values/groupBy'
import { count } from '../wording/count'
import { type Decision, decision } from '../wording/decision'
import type { AffectedPerson } from './accessChange'
import { leavingNotesWording } from './fendleSharing'
import { fendleNameWording, firstNameOf, firstNamesWording, namesWording } from './sharingWording'

type SeenNotes = Pick<AffectedPerson, 'name' | 'notes'>

type NamedAccessChange = {
  gained?: readonly SeenNotes[]
  lost?: readonly SeenNotes[]
  /** People who can no longer see a fendle that was moved. Their notes on it (`added`) go back to them. */
  lostFendle?: { names: readonly (string | null)[]; added: number }
}

/** Null if nobody gained or lost access. */
export function accessWording(
  { gained = [], lost = [], lostFendle = { names: [], added: 0 } }: NamedAccessChange,
  { isOffline }: { isOffline: boolean },
): string | null {
  const when = isOffline ? ' when you’re back online' : ''
  const can = isOffline ? 'will' : 'can now'
  const cannot = isOffline ? 'will no longer' : 'can no longer'
  const sentences = [
    ...byNotes(gained).map(({ names, notes }) => `${names} ${can} see ${notes}${when}.`),
    ...byNotes(lost).map(({ names, notes }) => `${names} ${cannot} see ${notes}${when}.`),
    ...(lostFendle.names.length > 0
      ? [`${namesWording(lostFendle.names.map(firstNameOf))} ${cannot} see this fendle${when}.`]
      : []),
    ...(lostFendle.added > 0 ? [leavingNotesWording(lostFendle.added, 'they')] : []),
  ]
  return sentences.join(' ') || null
}

/** Null if nobody will gain or lose access. `noteCount` is the number of notes that the person has chosen. */
export function plannedAccessWording(
  { gained, lost }: Record<'gained' | 'lost', readonly SeenNotes[]>,
  noteCount: number,
): string | null {
  const isOneNote = noteCount === 1
  const sentences = [
    ...byNotes(gained, isOneNote).map(({ names, notes }) => `${names} will see ${notes}.`),
    ...byNotes(lost, isOneNote).map(({ names, notes }) => `${names} will no longer see ${notes}.`),
  ]
  return sentences.join(' ') || null
}

/** Null if nobody will gain or lose access. */
export function mergeAccessWording({
  gained,
  lost,
}: Record<'gained' | 'lost', readonly Pick<SeenNotes, 'name'>[]>): string | null {
  const namesOf = (people: typeof lost) => namesWording(people.map(({ name }) => firstNameOf(name)))
  const sentences = [
    ...(gained.length > 0 ? [`${namesOf(gained)} will see the words and files of both.`] : []),
    ...(lost.length > 0 ? [`${namesOf(lost)} will no longer see the deleted note.`] : []),
  ]
  return sentences.join(' ') || null
}

export function newReadersOfNoteWording(names: readonly (string | null)[]): string {
  return `${firstNamesWording(names)} can now read this`
}

export function newReadersWording(
  names: readonly (string | null)[],
  { fendle, notes }: { fendle: string | null; notes: number },
): string {
  const yours = notes === 1 ? 'the note' : `the ${count(notes, 'note')}`
  return `${firstNamesWording(names)} can now read ${yours} you added to ${fendleNameWording(fendle)}.`
}

/**
 * Why something wasn't added to a fendle. Without names, somebody was invited who hasn't joined yet. People also get
 * access when the owner moves the fendle into a shared one. Devices store this sentence, so it has to stay true when
 * these people leave the fendle again.
 */
export function gotAccessWording(names: readonly (string | null)[], fendle: string): string {
  const place = fendleNameWording(fendle, 'that fendle')
  return names.length > 0
    ? `${firstNamesWording(names)} got access to ${place} in the meantime.`
    : `Somebody was invited to ${place} in the meantime.`
}

/** The same for two notes that weren't merged or separated. */
export function gotAccessMeanwhileWording(names: readonly (string | null)[]): string {
  return names.length > 0
    ? `${firstNamesWording(names)} got access to one of these notes in the meantime.`
    : 'Somebody was invited to one of these notes in the meantime.'
}

export function showToOthersQuestion(gained: readonly AffectedPerson[], confirm: string): Decision {
  return decision({ question: 'Show this to others', body: seenBy(gained, 'will'), confirm })
}

export function wouldSeeWording(gained: readonly AffectedPerson[]): string {
  return `${seenBy(gained, 'would')} Nothing was changed.`
}

function seenBy(gained: readonly AffectedPerson[], verb: 'will' | 'would'): string {
  const seen = ({ notes, fendles }: AffectedPerson) =>
    notes > 0 ? count(notes, 'note') : count(fendles, 'fendle')
  const sentences = [...groupBy(gained, seen)].map(
    ([what, people]) => `${firstNamesWording(people.map(({ name }) => name))} ${verb} see ${what}.`,
  )
  return sentences.join(' ')
}

function byNotes(
  people: readonly SeenNotes[],
  isOneNote = people.every(({ notes }) => notes === 1),
) {
  const groups = [...groupBy(people, ({ notes }) => notes)].toSorted(([a], [b]) => b - a)
  return groups.map(([notes, group]) => ({
    names: namesWording(group.map(({ name }) => firstNameOf(name))),
    notes: isOneNote ? 'this note' : count(notes, 'note'),
  }))
}
