import { describeAct } from '@fendles/core/librarian/describeAct'
import { numberWording } from '@fendles/core/wording/count'
import { spoken } from '@fendles/core/wording/spoken'
import type { Moment } from '../../base/dates/useMoment'
import type { CardKind } from './cardKinds'
import type { CatchUpCard } from './catchUpCards'

type KindWording = {
  eyebrow: string
  one: string
  many: string
  /** Follows the number of open cards, as in "3 notes to move". */
  verb: string
  /** Follows the number of changes made, as in "3 notes moved". */
  done: string
}

const WORDING: Record<CardKind, KindWording> = {
  filing: {
    eyebrow: 'A better place',
    one: 'note',
    many: 'notes',
    verb: 'to move',
    done: 'moved',
  },
  new_fendle: {
    eyebrow: 'New fendles',
    one: 'new fendle',
    many: 'new fendles',
    verb: 'to make',
    done: 'made',
  },
  duplicates: {
    eyebrow: 'One instead of two',
    one: 'pair',
    many: 'pairs',
    verb: 'to bring together',
    done: 'brought together',
  },
  fendle_move: {
    eyebrow: 'Fendles to move',
    one: 'fendle',
    many: 'fendles',
    verb: 'to move',
    done: 'moved',
  },
  description: {
    eyebrow: 'Descriptions',
    one: 'fendle',
    many: 'fendles',
    verb: 'to describe',
    done: 'described',
  },
  schedule: {
    eyebrow: 'Days',
    one: 'task',
    many: 'tasks',
    verb: 'to plan',
    done: 'planned',
  },
  new_note: {
    eyebrow: 'New notes',
    one: 'note',
    many: 'notes',
    verb: 'to write',
    done: 'written',
  },
  mark: {
    eyebrow: 'Marks',
    one: 'thing',
    many: 'things',
    verb: 'to mark',
    done: 'marked',
  },
  archive: {
    eyebrow: 'For the archive',
    one: 'note',
    many: 'notes',
    verb: 'to archive',
    done: 'archived',
  },
  fendle_removal: {
    eyebrow: 'Empty fendles',
    one: 'fendle',
    many: 'fendles',
    verb: 'to delete',
    done: 'deleted',
  },
  clear_out: {
    eyebrow: 'To clear out',
    one: 'note',
    many: 'notes',
    verb: 'to delete',
    done: 'deleted',
  },
  rebuild: {
    eyebrow: 'A fresh start',
    one: 'new shape',
    many: 'new shapes',
    verb: 'to plan',
    done: 'being planned',
  },
  other: {
    eyebrow: 'Other changes',
    one: 'change',
    many: 'changes',
    verb: 'to look over',
    done: 'made',
  },
}

export const kindEyebrow = (kind: CardKind) => WORDING[kind].eyebrow

/** For example "3 notes moved". */
export function doneWording(kind: CardKind, n: number): string {
  const { one, many, done } = WORDING[kind]
  if (kind === 'rebuild') return 'A new shape is being planned'
  return `${numberWording(n)} ${n === 1 ? one : many} ${done}`
}

/** For example "3 notes to move". */
export function cardTitle(kind: CardKind, cards: readonly CatchUpCard[]): string {
  const { one, many, verb } = WORDING[kind]
  if (kind === 'rebuild') return 'New fendles for your notes'
  return `${numberWording(cards.length)} ${cards.length === 1 ? one : many} ${verb}`
}

/** Why cards of one kind can't be accepted together. Null if they can. */
export function noBulkAcceptNotice([card]: readonly CatchUpCard[]): string | null {
  return (card && NO_BULK_ACCEPT[card.kind]) ?? null
}

const NO_BULK_ACCEPT: Partial<Record<CardKind, string>> = {
  rebuild: 'This runs a real pass over your whole library. Open it and decide on its own.',
  clear_out: 'There’s no bulk delete in this app. Clear out each note on its own.',
}

export function checklistConfirm(verb: 'Accept' | 'Skip', total: number, selected: number) {
  if (selected === 0) return { label: 'Nothing selected', enabled: false }
  if (selected < total)
    return { label: `${verb} ${numberWording(selected)} selected`, enabled: true }
  return { label: total === 1 ? verb : `${verb} all ${numberWording(total)}`, enabled: true }
}

/** For example "Make the fendle Garden. It starts empty." */
export function spokenCard({ act }: CatchUpCard, viewer: Moment): string {
  return spoken([act.summary, describeAct(act, viewer).happens])
}

export function acceptVerb({ act }: CatchUpCard): string {
  return VERBS[act.opType] ?? 'Accept'
}

const VERBS: Partial<Record<string, string>> = {
  delete_item: 'Delete',
  delete_category: 'Delete',
  merge_items: 'Merge',
  archive_item: 'Archive',
}
