import { dayKeyInZone } from '../dates/zones'
import { isInboxFendle } from '../fendles/inboxFendle'
import { shortenText } from '../values/shortenText'
import type { ActFacts, LibrarianAct } from '../wire/librarian'
import { count } from '../wording/count'
import { factLine } from '../wording/factLine'
import { SEPARATOR } from '../wording/typography'
import { type ActPayload, listField, textField } from './payloadFields'
import { formatStateDate, recordedDay, recordedDayValue } from './recordedDay'

export const NO_FACTS: ActFacts = {
  name: '',
  path: null,
  notes: null,
  innerFendles: 0,
  from: [],
  to: [],
}

type ActData = { facts: ActFacts; payload: ActPayload }
type Viewer = { now: Date; zone: string }

type ActWording = {
  label: string
  noun: [one: string, many: string]
  line(data: ActData, isDone: boolean): string
  /** What is shown after "→" instead of a fendle, such as the new day or state. */
  gives?(data: ActData, viewer: Viewer): string | null
  /** A detail such as the reason for the change. If missing, the text says how much is affected. */
  also?(data: ActData): string | null
  /** What will happen if the person accepts, or why they should. Null if the name and destination already say it. */
  happens(data: ActData, viewer: Viewer): string | null
}

function moveLine({ facts }: ActData, isDone: boolean): string {
  const [name, to] = [quoted(facts.name), namesOf(facts.to)]
  // If `from` is empty, the note also stays on its current fendles.
  if (facts.from.length === 0) return `${isDone ? 'Added' : 'Add'} ${name} to ${to}`
  return `${isDone ? 'Moved' : 'Move'} ${name}${leaving(facts)} to ${to}`
}

const ACTS = {
  move_item: {
    label: 'Move',
    noun: ['move', 'moves'],
    line: moveLine,
    happens: () => null,
  },
  set_item_categories: {
    label: 'Refile',
    noun: ['filing', 'filings'],
    line: moveLine,
    happens: () => null,
  },
  unfile_items: {
    label: 'Take off',
    noun: ['unfiling', 'unfilings'],
    line: ({ facts }, isDone) =>
      `${isDone ? 'Took' : 'Take'} ${count(facts.notes ?? 0, 'note')} off their fendles`,
    happens: () => 'They leave the fendles they are on.',
  },
  create_category: {
    label: 'New fendle',
    noun: ['new fendle', 'new fendles'],
    line: ({ facts }, isDone) => `${isDone ? 'Made' : 'Make'} the fendle ${facts.name}`,
    happens: () => 'It starts empty.',
  },
  file_cluster: {
    label: 'New fendle',
    noun: ['new fendle', 'new fendles'],
    line: ({ facts }) => `Put ${count(facts.notes ?? 0, 'note')}${leaving(facts)} on ${facts.name}`,
    happens({ facts }) {
      const notes = facts.notes ?? 0
      if (notes === 0) return 'It starts empty.'
      const left = facts.from.length > 0 ? ` (leaving ${namesOf(facts.from)})` : ''
      return `${count(notes, 'note')}${left} ${notes === 1 ? 'moves' : 'move'} here.`
    },
  },
  reparent_category: {
    label: 'Move',
    noun: ['fendle move', 'fendle moves'],
    line({ facts }, isDone) {
      const into = facts.to.length > 0 ? `into ${namesOf(facts.to)}` : 'to the top'
      return `${isDone ? 'Moved' : 'Move'} ${facts.name} ${into}`
    },
    gives: ({ facts }) => (facts.to.length > 0 ? null : 'Top level'),
    happens: () => 'Everything in it moves too.',
  },
  merge_categories: {
    label: 'Merge',
    noun: ['fendle merge', 'fendle merges'],
    line({ facts }, isDone) {
      const notes = facts.notes ? ` with ${count(facts.notes, 'note')}` : ''
      return `${isDone ? 'Merged' : 'Merge'} ${facts.name}${notes} into ${namesOf(facts.to)}`
    },
    happens({ facts }) {
      const [folded, into] = [facts.path ?? facts.name, pathsOf(facts.to)]
      return `“${folded}” folds into “${into}”. Its notes move to “${into}”, its sub-fendles move under “${into}”, and “${folded}” is deleted.`
    },
  },
  delete_category: {
    label: 'Delete',
    noun: ['removed fendle', 'removed fendles'],
    line: ({ facts }, isDone) => `${isDone ? 'Removed' : 'Remove'} the empty fendle ${facts.name}`,
    happens: () => 'It holds nothing.',
  },
  write_category_description: {
    label: 'Describe',
    noun: ['description', 'descriptions'],
    line: ({ facts }, isDone) => `${isDone ? 'Described' : 'Describe'} ${facts.name}`,
    also: ({ payload }) => textField(payload, 'description'),
    happens: ({ payload }) => textField(payload, 'description'),
  },
  create_item: {
    label: 'Create',
    noun: ['new note', 'new notes'],
    line: ({ facts }, isDone) => `${isDone ? 'Made' : 'Make'} the note ${quoted(facts.name)}`,
    happens: () => 'It is added to your library.',
  },
  archive_item: {
    label: 'Archive',
    noun: ['archived note', 'archived notes'],
    line: ({ facts }, isDone) => `${isDone ? 'Archived' : 'Archive'} ${quoted(facts.name)}`,
    happens: () => 'It moves to your archive.',
  },
  set_task_day: {
    label: 'Day',
    noun: ['day', 'days'],
    line({ facts, payload }, isDone) {
      if (payload?.day) return `${isDone ? 'Planned' : 'Plan'} ${quoted(facts.name)}`
      return `${isDone ? 'Removed' : 'Remove'} the day from ${quoted(facts.name)}`
    },
    gives({ payload }, { now, zone }) {
      const day = recordedDay(payload, zone)
      return day && recordedDayValue(day, dayKeyInZone(now, zone))
    },
    happens: () => null,
  },
  set_entity_state: {
    label: 'Mark',
    noun: ['mark', 'marks'],
    line({ facts, payload }, isDone) {
      const state = textField(payload, 'state')?.replaceAll('_', ' ')
      if (state) return `${isDone ? 'Marked' : 'Mark'} ${quoted(facts.name)} as ${state}`
      return `${isDone ? 'Removed' : 'Remove'} the mark from ${quoted(facts.name)}`
    },
    gives: ({ payload }, viewer) => stateWording(payload, viewer),
    happens: () => null,
  },
  rebuild_library: {
    label: 'New shape',
    noun: ['new shape', 'new shapes'],
    line: () => 'Plan a new shape for your library',
    happens: ({ payload }) => textField(payload, 'reason'),
  },
  merge_items: {
    label: 'Merge notes',
    noun: ['note merge', 'note merges'],
    line: ({ facts }) => facts.name,
    // The fendles tell pairs with the same title apart.
    also: ({ payload }) => factLine([...listField(payload, 'fendleNames'), '2 saves']),
    happens({ facts, payload }) {
      // If a note was saved twice, its title can't tell the two apart.
      const folded = textField(payload, 'candidateTitle')
      const areNamed = folded !== null && folded !== facts.name
      const kept = areNamed ? quoted(facts.name) : 'This note'
      const other = areNamed ? quoted(folded) : 'The other note'
      return `Both become one note. ${kept} stays and gets a title and text written from both, so nothing is lost. It keeps its own date and gains the other note’s fendles. ${other} is deleted. Undo puts both back.`
    },
  },
  delete_item: {
    label: 'Delete',
    noun: ['deleted note', 'deleted notes'],
    line: ({ facts }) => facts.name,
    also: ({ payload }) => textField(payload, 'reasonLabel'),
    happens({ payload }) {
      const reason = textField(payload, 'reasonLabel')
      return reason
        ? `Proposes deleting this note: ${reason.toLowerCase()}.`
        : 'Proposes deleting this note.'
    },
  },
} satisfies Record<string, ActWording>

/** All known values of `opType`. To add one, begin here. */
export type ActKind = keyof typeof ACTS

export function isActKind(opType: string): opType is ActKind {
  return Object.hasOwn(ACTS, opType)
}

/** For types that only newer servers know. */
const UNKNOWN: Pick<ActWording, 'label' | 'noun'> = { label: 'Change', noun: ['change', 'changes'] }

export type ActDescription = {
  label: string
  name: string
  from: string | null
  /** The destination, day or new state. */
  to: string | null
  /** How much is affected, or the reason. */
  also: string | null
  happens: string | null
}

export function describeAct(
  act: Pick<LibrarianAct, 'opType' | 'facts' | 'payload' | 'summary'>,
  viewer: Viewer,
): ActDescription {
  const { opType, facts, payload, summary } = act
  const actTexts: ActWording | null = isActKind(opType) ? ACTS[opType] : null
  if (!actTexts) {
    const { label } = UNKNOWN
    return { label, name: summary, from: null, to: null, also: null, happens: null }
  }
  const data = { facts, payload }
  return {
    label: actTexts.label,
    // Acts that concern many notes or the whole library may have no name.
    name: (facts.path ?? facts.name) || summary,
    from: pathsOf(facts.from) || null,
    to: actTexts.gives?.(data, viewer) ?? (pathsOf(facts.to) || null),
    also: actTexts.also?.(data) ?? amountOf(facts),
    happens: actTexts.happens(data, viewer),
  }
}

/** "Inbox → Garden · 3 notes". */
export function movementLine({ from, to, also }: ActDescription): string | null {
  const way = to === null ? from && `from ${from}` : `${from ?? ''} → ${to}`.trim()
  return factLine([way, also])
}

export function movementLineWithVerb(act: ActDescription): string {
  const way = movementLine(act)
  if (way === null) return act.label
  // No separator before an arrow: "Merge → Kitchen".
  return `${act.label}${way.startsWith('→') ? ' ' : SEPARATOR}${way}`
}

/** The server sends this line as the act's `summary`. */
export function actLine(opType: ActKind, data: ActData, { isDone }: { isDone: boolean }): string {
  return ACTS[opType].line(data, isDone)
}

export function actNoun(opType: string, n: number): string {
  const [one, many] = isActKind(opType) ? ACTS[opType].noun : UNKNOWN.noun
  return n === 1 ? one : many
}

function amountOf({ notes, innerFendles }: ActFacts): string | null {
  const inner = `${innerFendles} ${innerFendles === 1 ? 'sub-fendle' : 'sub-fendles'}`
  return factLine([notes !== null && count(notes, 'note'), innerFendles > 0 && inner])
}

/** For example " from Garden". Skips the Inbox, because notes there weren't filed yet. */
function leaving({ from }: ActFacts): string {
  const left = from.filter(({ path }) => !isInboxFendle({ parentId: null, name: path }))
  return left.length > 0 ? ` from ${namesOf(left)}` : ''
}

const namesOf = (fendles: ActFacts['to']) => fendles.map(({ name }) => name).join(', ')
const pathsOf = (fendles: ActFacts['to']) => fendles.map(({ path }) => path).join(', ')

const MAX_NAME_LENGTH = 48
/** Shortened, so that the destination stays visible. */
const quoted = (name: string) => `“${shortenText(name, MAX_NAME_LENGTH)}”`

function stateWording(payload: ActPayload, viewer: Viewer): string | null {
  if (payload?.state === null) return 'state cleared, date cleared'
  const state = textField(payload, 'state')?.replaceAll('_', ' ')
  const { stateAt } = payload ?? {}
  const date = typeof stateAt === 'string' && formatStateDate(stateAt, viewer)
  return state ? factLine([state, date]) : null
}
