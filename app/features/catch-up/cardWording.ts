import { deriveActionDiff } from '@fendles/core/librarian/actionDiff'
import { listField, textField } from '@fendles/core/librarian/payloadFields'
import { clipTitle } from '@fendles/core/links/clipTitle'
import type { LibrarianAct } from '@fendles/core/wire/librarian'
import { numberWording } from '@fendles/core/wording/count'
import type { CardKind } from './cardKinds'
import type { CatchUpCard } from './catchUpCards'

export type Viewer = { now: Date; zone: string }
type Words = {
  /** Over the cards of this kind. */
  eyebrow: string
  one: string
  many: string
  /** What would happen to them. */
  verb: string
  snippet: [one: string, many: string]
  /** Said once it has happened to them. */
  done: string
}

const WORDS: Record<CardKind, Words> = {
  filing: {
    eyebrow: 'A better place',
    one: 'note',
    many: 'notes',
    verb: 'to move',
    done: 'moved',
    snippet: ['It fits better there.', 'They fit better on another fendle.'],
  },
  new_fendle: {
    eyebrow: 'New fendles',
    one: 'new fendle',
    many: 'new fendles',
    verb: 'to make',
    done: 'made',
    snippet: ['These notes belong together.', 'For notes that belong together.'],
  },
  duplicates: {
    eyebrow: 'One instead of two',
    one: 'pair',
    many: 'pairs',
    verb: 'to bring together',
    done: 'brought together',
    snippet: ['', ''],
  },
  fendle_move: {
    eyebrow: 'Fendles to move',
    one: 'fendle',
    many: 'fendles',
    verb: 'to move',
    done: 'moved',
    snippet: ['It takes along all that it holds.', 'They take along all that they hold.'],
  },
  description: {
    eyebrow: 'Descriptions',
    one: 'fendle',
    many: 'fendles',
    verb: 'to describe',
    done: 'described',
    snippet: ['It says what belongs there.', 'They say what belongs on each fendle.'],
  },
  schedule: {
    eyebrow: 'Days',
    one: 'task',
    many: 'tasks',
    verb: 'to plan',
    done: 'planned',
    snippet: ['It gets a day.', 'Each gets a day.'],
  },
  new_note: {
    eyebrow: 'New notes',
    one: 'note',
    many: 'notes',
    verb: 'to write',
    done: 'written',
    snippet: ['It is added to your library.', 'They are added to your library.'],
  },
  clear_out: {
    eyebrow: 'To clear out',
    one: 'note',
    many: 'notes',
    verb: 'to delete',
    done: 'deleted',
    snippet: ['You may not need it any more.', 'You may not need them any more.'],
  },
  rebuild: {
    eyebrow: 'A fresh start',
    one: 'new shape',
    many: 'new shapes',
    verb: 'to plan',
    done: 'being planned',
    snippet: ['', ''],
  },
  other: {
    eyebrow: 'Other changes',
    one: 'change',
    many: 'changes',
    verb: 'to look over',
    done: 'made',
    snippet: ['One change to look over.', ''],
  },
}

export const kindEyebrow = (kind: CardKind) => WORDS[kind].eyebrow

/** "3 notes moved" */
export function doneWording(kind: CardKind, n: number): string {
  const { one, many, done } = WORDS[kind]
  if (kind === 'rebuild') return 'A new shape is being planned'
  return `${numberWording(n)} ${n === 1 ? one : many} ${done}`
}

/** What a card is about, and what becomes of it. */
export function peekRow({ act }: Pick<CatchUpCard, 'act'>, viewer: Viewer) {
  const { opType, payload, summary } = act
  const { before, after } = deriveActionDiff(act, viewer)
  switch (opType) {
    case 'delete_item':
      return { name: summary, dest: textField(payload, 'reasonLabel') }
    case 'merge_items':
      return { name: after ?? before ?? summary, dest: '2 saves' }
    case 'merge_categories':
      return { name: after ?? before ?? summary, dest: '2 fendles' }
    case 'archive_item':
      return { name: before ?? summary, dest: 'duplicate' }
    case 'create_category':
    case 'file_cluster':
      return { name: after ?? summary, dest: before }
    case 'reparent_category':
      return { name: textField(payload, 'categoryName') ?? summary, dest: after }
    case 'write_category_description':
      return { name: before ?? summary, dest: null }
    default:
      return { name: before ?? summary, dest: after }
  }
}

/** What a row says under its name. An arrow leads only to where something goes. */
export function peekLine(card: CatchUpCard, viewer: Viewer): string | null {
  const { dest } = peekRow(card, viewer)
  return dest && !STAYS.has(card.kind) ? `→ ${dest}` : dest
}

const STAYS: ReadonlySet<CardKind> = new Set(['new_fendle', 'duplicates', 'clear_out'])

/** What the cards of a kind ask, in a line. */
export function cardTitle(kind: CardKind, cards: readonly CatchUpCard[]): string {
  const { one, many, verb } = WORDS[kind]
  if (kind === 'rebuild') return 'New fendles for your notes'
  return `${numberWording(cards.length)} ${cards.length === 1 ? one : many} ${verb}`
}

export function cardSnippet(kind: CardKind, cards: readonly CatchUpCard[]): string | null {
  const [first] = cards
  if (!first) return null
  const isOne = cards.length === 1
  if (kind === 'rebuild') return textField(first.act.payload, 'reason')
  if (kind === 'duplicates') return duplicatesSnippet(cards.map(({ act }) => act.opType))
  if (kind === 'other' && !isOne) return `${numberWording(cards.length)} changes to look over.`
  return WORDS[kind].snippet[isOne ? 0 : 1]
}

const PAIR_SNIPPETS: Record<string, string> = {
  merge_categories: 'Two fendles for the same thing become one',
  archive_item: 'The extra copy gets archived',
  merge_items: 'Two saves of the same thing become one',
}

function duplicatesSnippet(opTypes: readonly string[]): string {
  const [opType = ''] = opTypes
  const isOne = opTypes.length === 1
  const same = new Set(opTypes).size === 1 ? PAIR_SNIPPETS[opType] : undefined
  if (same) return isOne ? `${same}.` : `${same}, each time.`
  return 'Each pair gets sorted out into one.'
}

/** What accepting a card does, where its title doesn't say all of it. */
export function whatHappens(act: LibrarianAct, viewer: Viewer): string | null {
  const { opType, payload } = act
  const { before, after } = deriveActionDiff(act, viewer)
  switch (opType) {
    case 'merge_items': {
      // The titles of a note that was saved twice don't tell the two apart.
      const areNamed = before !== after
      const kept = areNamed && after ? quoted(after) : 'This note'
      const other = areNamed && before ? quoted(before) : 'The other note'
      return `Both become one note. ${kept} stays and gets a title and text written from both, so nothing is lost. It keeps its own date and gains the other note’s fendles. ${other} is deleted. Undo puts both back.`
    }
    case 'merge_categories':
      if (!before || !after) return null
      return `“${before}” folds into “${after}”. Its notes move to “${after}”, its sub-fendles move under “${after}”, and “${before}” is deleted.`
    case 'archive_item':
      return `${before ? quoted(before) : 'This note'} is archived. The other copy stays where it is.`
    case 'write_category_description':
      return after
    case 'delete_item': {
      const reason = textField(payload, 'reasonLabel')
      return reason
        ? `Proposes deleting this note: ${reason.toLowerCase()}.`
        : 'Proposes deleting this note.'
    }
    case 'rebuild_library':
      return textField(payload, 'reason')
    default:
      return null
  }
}

/** The notes that a new fendle would get, by name. */
export const samplesOf = ({ payload }: LibrarianAct) => listField(payload, 'sampleContents')

const CLIPPED_LENGTH = 60
const quoted = (title: string) => `“${clipTitle(title, CLIPPED_LENGTH)}”`

/** Why the cards of a kind can't be accepted together; null where they can. */
export function noBulkAcceptNotice(cards: readonly CatchUpCard[]): string | null {
  const isRebuild = ({ kind }: CatchUpCard) => kind === 'rebuild'
  if (cards.length > 0 && cards.every(isRebuild)) {
    return 'This runs a real pass over your whole library. Open it and decide on its own.'
  }
  const isAlone = cards.some((card) => isRebuild(card) || card.kind === 'clear_out')
  return isAlone ? 'There’s no bulk delete in this app. Clear out each note on its own.' : null
}

/** The label of a button for the ticked cards, and whether it can be pressed. */
export function checklistConfirm(verb: 'Accept' | 'Skip', total: number, selected: number) {
  if (selected === 0) return { label: 'Nothing selected', enabled: false }
  if (selected < total)
    return { label: `${verb} ${numberWording(selected)} selected`, enabled: true }
  return { label: total === 1 ? verb : `${verb} all ${numberWording(total)}`, enabled: true }
}

/** The button that accepts one card. */
export function acceptVerb({ act }: CatchUpCard): string {
  if (act.opType === 'delete_item') return 'Delete'
  return act.opType === 'merge_items' ? 'Merge' : 'Accept'
}
