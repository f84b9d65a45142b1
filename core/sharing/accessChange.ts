import type { AccountId, FendleId, NoteId } from '../ids/recordId'

/** A change to where notes and fendles are. */
export type LibraryChange = {
  notes?: readonly MovedNote[]
  fendles?: readonly MovedFendle[]
}

export type MovedNote = {
  noteId: NoteId
  /** Null if the note doesn't exist yet or was deleted. */
  before: readonly FendleId[] | null
  after: readonly FendleId[]
  /** The note it is merged into. */
  joins?: NoteId
}

export type MovedFendle = {
  fendleId: FendleId
  before: FendleState
  after: FendleState
}

/** Null if the fendle doesn't exist. */
type FendleState = { parentId: FendleId | null } | null

type Person = { userId: AccountId; name: string | null }

/** Who can see the notes and fendles of a change, and which fendles are above them. */
export type Surroundings = {
  parentOf: ReadonlyMap<FendleId, FendleId | null>
  /** The people with direct access to each fendle, and its owner. */
  peopleOfFendle: ReadonlyMap<FendleId, readonly Person[]>
  /**
   * The people who can see a note regardless of its fendles: its author, and those with whom the note itself is
   * shared.
   */
  peopleOfNote: ReadonlyMap<NoteId, readonly Person[]>
}

/** How many notes and fendles the person gains or loses access to. */
export type AffectedPerson = Person & { notes: number; fendles: number }

export type AccessChange = { gained: AffectedPerson[]; lost: AffectedPerson[] }

/** Reads the data of a library, on a device or the server. */
export type AccessReader = {
  /** The person who makes the change. */
  me: AccountId
  /** Whether this person shares anything with others, or others with them. */
  shares(): Promise<boolean>
  around(change: LibraryChange): Promise<Surroundings>
  /**
   * The notes and fendles inside these fendles. They stay where they are, so `before` and `after` of each are the same.
   */
  inside(fendleIds: readonly FendleId[]): Promise<Required<LibraryChange>>
}

export async function findAccessChange(
  { notes = [], fendles = [] }: LibraryChange,
  reader: AccessReader,
): Promise<AccessChange> {
  if (!(await reader.shares())) return { gained: [], lost: [] }
  const moves = { notes: [], fendles }
  const fendleAccess = compareAccess(moves, await reader.around(moves), reader.me)
  const isNobodyAffected = fendleAccess.gained.length + fendleAccess.lost.length === 0
  // The contents of a fendle only matter if somebody gains or loses access to it.
  const outerIds = isNobodyAffected ? [] : fendles.map(({ fendleId }) => fendleId)
  const contents = outerIds.length > 0 ? await reader.inside(outerIds) : { notes: [], fendles: [] }
  const moved = new Set<string>([...outerIds, ...notes.map(({ noteId }) => noteId)])
  const whole = {
    notes: [...notes, ...contents.notes.filter(({ noteId }) => !moved.has(noteId))],
    fendles: [...fendles, ...contents.fendles.filter(({ fendleId }) => !moved.has(fendleId))],
  }
  return compareAccess(whole, await reader.around(whole), reader.me)
}

/** The fendles whose people and parents are needed to compare access before and after the change. */
export function fendlesNamedBy({ notes = [], fendles = [] }: LibraryChange): FendleId[] {
  const named = [
    ...notes.flatMap(({ before, after }) => [...(before ?? []), ...after]),
    ...fendles.flatMap(({ fendleId, before, after }) =>
      [fendleId, before?.parentId, after?.parentId].filter((id) => id != null),
    ),
  ]
  return [...new Set(named)]
}

function compareAccess(
  { notes, fendles }: Required<LibraryChange>,
  { parentOf, peopleOfFendle, peopleOfNote }: Surroundings,
  me: AccountId,
): AccessChange {
  const [gained, lost] = [
    new Map<AccountId, AffectedPerson>(),
    new Map<AccountId, AffectedPerson>(),
  ]
  const moves = new Map(fendles.map((move) => [move.fendleId, move]))
  const fendleViewersBefore = createViewers('before')
  const fendleViewersAfter = createViewers('after')

  /** Creates a function that returns who can see a fendle, including through its parents. */
  function createViewers(side: 'before' | 'after') {
    const viewersByFendle = new Map<FendleId, People>()
    return function viewersOf(id: FendleId): People {
      const found = viewersByFendle.get(id)
      if (found) return found
      const move = moves.get(id)
      const state = move ? move[side] : { parentId: parentOf.get(id) ?? null }
      const viewers: People = new Map()
      // Stored before the parents are checked, because two pending moves can form a loop.
      viewersByFendle.set(id, viewers)
      if (state === null) return viewers
      addAll(viewers, state.parentId === null ? [] : viewersOf(state.parentId).values())
      addAll(viewers, peopleOfFendle.get(id) ?? [])
      return viewers
    }
  }
  /** Counts one note or fendle for each person who gains or loses access to it. */
  function compare(viewersBefore: People, viewersAfter: People, what: 'notes' | 'fendles'): void {
    for (const [people, others, affected] of [
      [viewersAfter, viewersBefore, gained],
      [viewersBefore, viewersAfter, lost],
    ] as const) {
      for (const { userId, name } of people.values()) {
        if (userId === me || others.has(userId)) continue
        const counts = affected.get(userId) ?? { userId, name, notes: 0, fendles: 0 }
        affected.set(userId, { ...counts, [what]: counts[what] + 1 })
      }
    }
  }

  for (const { fendleId } of fendles) {
    compare(fendleViewersBefore(fendleId), fendleViewersAfter(fendleId), 'fendles')
  }
  for (const { noteId, joins, ...move } of notes) {
    const directViewers = peopleOfNote.get(noteId) ?? []
    const [viewersBefore, viewersAfter]: [People, People] = [new Map(), new Map()]
    if (move.before) addAll(viewersBefore, directViewers)
    addAll(viewersAfter, joins ? (peopleOfNote.get(joins) ?? []) : directViewers)
    for (const id of move.before ?? []) addAll(viewersBefore, fendleViewersBefore(id).values())
    for (const id of move.after) addAll(viewersAfter, fendleViewersAfter(id).values())
    compare(viewersBefore, viewersAfter, 'notes')
  }
  return { gained: [...gained.values()], lost: [...lost.values()] }
}

type People = Map<AccountId, Person>

function addAll(people: People, more: Iterable<Person>): void {
  for (const person of more) people.set(person.userId, person)
}
