import { groupBy } from '../values/groupBy'
import type { FendleContents, RestoredNotes } from '../wire/sharing'
import { count } from '../wording/count'
import { type Decision, decision } from '../wording/decision'
import type { AffectedPerson } from './accessChange'
import { accessSourceWording, type Viewer } from './people'
import { fendleNameWording, firstNamesWording } from './sharingWording'

// Texts for the owner of a fendle before and after changing its sharing.

type Names = readonly (string | null)[]

export function fendleContentsLine({ noteCount, subFendleCount }: FendleContents): string {
  if (noteCount === 0 && subFendleCount === 0) {
    return 'No notes yet. Any you add to it later are shared.'
  }
  const notes = count(noteCount, 'note')
  if (subFendleCount === 0) return `${notes}, archived ones too, and any you add to it later.`
  const inside = subFendleCount === 1 ? 'the 1 fendle' : `the ${subFendleCount} fendles`
  return `${notes} on this fendle and ${inside} inside it, archived ones too, and any you add later.`
}

/** For people who also have access through a parent fendle: "Elias still has it by House". */
export function stillHaveWording(staying: readonly Viewer[]): string {
  const sentences = [...groupBy(staying, accessSourceWording)].map(([way, people]) => {
    const names = firstNamesWording(people.map(({ name }) => name))
    return `${names} still ${people.length === 1 ? 'has' : 'have'} it ${way}`
  })
  return sentences.join('. ')
}

/**
 * `names` are the people who lose access. The people in `staying` keep access through a parent fendle. `added` is how
 * many notes leave the fendle. With `addedByOthers`, people who had left before wrote some of them.
 */
export function stopSharingQuestion(asked: {
  fendle: string | null
  names: Names
  staying: readonly Viewer[]
  added: number
  addedByOthers?: boolean
}): Decision {
  const { fendle, names, staying, added, addedByOthers = false } = asked
  const sentences = [
    names.length > 0 && `${firstNamesWording(names)} ${names.length === 1 ? 'loses' : 'lose'} it.`,
    names.length + staying.length === 0 && 'The invitations you sent are withdrawn.',
    added > 0 && leavingNotesWording(added, addedByOthers ? 'others' : 'they'),
    staying.length > 0 && `${stillHaveWording(staying)}.`,
  ]
  return decision({
    question: `Stop sharing ${fendleNameWording(fendle)}`,
    body: sentences.filter(Boolean).join(' '),
    confirm: 'Stop sharing',
    destructive: true,
  })
}

export function leavingNotesWording(added: number, writers: 'they' | 'others'): string {
  return added === 1
    ? `The 1 note ${writers} added leaves the fendle.`
    : `The ${added} notes ${writers} added leave the fendle.`
}

/** Asked only if the member has added notes to the fendle. Others are removed immediately. */
export function removeMemberQuestion(name: string | null, added: number): Decision {
  const who = firstNamesWording([name])
  return decision({
    question: `Remove ${who}`,
    body:
      added === 1
        ? `The 1 note they added stays on the fendle until ${who} or you take it off.`
        : `The ${count(added, 'note')} they added stay on the fendle until ${who} or you take them off.`,
    confirm: `Remove ${who}`,
    destructive: true,
  })
}

export function stoppedSharingLine(who: string): string {
  return `Stopped sharing with ${who}`
}

/** Shown after the owner has undone "Stop sharing". */
export function sharingIsBackLine(who: string, notes: RestoredNotes): string {
  const { restored, kept, deleted, writerNotBack, fendleGone } = notes
  const people = who ? `Sharing with ${who} is back` : 'Nobody is back on the fendle'
  const back = restored > 0 ? `, with their ${count(restored, 'note')}` : ''
  const sentence = (n: number, one: string, more: string) =>
    n > 0 ? [n === 1 ? one : `${count(n, 'note')} ${more}`] : []
  return [
    `${people}${back}.`,
    ...sentence(
      kept,
      '1 note left there by someone who had gone before is back too.',
      'left there by people who had gone before are back too.',
    ),
    ...sentence(deleted, '1 note was deleted.', 'were deleted.'),
    ...sentence(
      writerNotBack,
      '1 note stays in its writer’s library, because they are not back on the fendle.',
      'stay in their writers’ libraries, because the writers are not back on the fendle.',
    ),
    ...sentence(
      fendleGone,
      '1 note could not go back, because its fendle was moved or deleted.',
      'could not go back, because their fendles were moved or deleted.',
    ),
  ].join(' ')
}

/**
 * Asks before other people lose a fendle. Null if nobody does. `into` is the fendle it is merged or moved into, and
 * `added` is how many notes the others put on it.
 */
export function loseFendleQuestion(asked: {
  verb: 'Delete' | 'Merge' | 'Move'
  fendle: string | null
  into?: string
  names: Names
  notes: number
  added: number
}): Decision | null {
  const { verb, fendle, into, names, notes, added } = asked
  if (names.length === 0) return null
  const theirs =
    added === 1
      ? ' The 1 note they added stays theirs.'
      : ` The ${count(added, 'note')} they added stay theirs.`
  return decision({
    question: `${verb} ${fendleNameWording(fendle)}${into ? ` into ${into}` : ''}`,
    body: `${firstNamesWording(names)} will lose this fendle and its ${count(notes, 'note')}.${added > 0 ? theirs : ''}`,
    confirm: verb,
    destructive: true,
  })
}

export function moveIntoSharedQuestion(asked: {
  fendle: string | null
  into: string | null
  gained: readonly AffectedPerson[]
}): Decision | null {
  const { fendle, into, gained } = asked
  if (gained.length === 0) return null
  return decision({
    question: `Move ${fendleNameWording(fendle)} into ${fendleNameWording(into)}`,
    body: fendleAccessWording(gained),
    confirm: 'Move',
  })
}

function fendleAccessWording(gained: readonly AffectedPerson[]): string {
  const sentences = [...groupBy(gained, ({ notes }) => notes)].map(([notes, people]) => {
    const seen = notes > 0 ? `its ${count(notes, 'note')}` : 'the notes you put on it'
    return `${firstNamesWording(people.map(({ name }) => name))} will see ${seen}.`
  })
  return sentences.join(' ')
}
