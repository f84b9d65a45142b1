import type { AccountId, FendleId, NoteId } from '../ids/recordId'

/** What a change does to where notes and fendles lie. Taken back, its sides are swapped. */
export type LibraryChange = {
  notes?: readonly MovedNote[]
  fendles?: readonly MovedFendle[]
}

export type MovedNote = {
  noteId: NoteId
  /** Null: the note isn't there yet, or was deleted. */
  before: readonly FendleId[] | null
  after: readonly FendleId[]
  /** The note that takes in its words. */
  joins?: NoteId
}

export type MovedFendle = {
  fendleId: FendleId
  before: FendlePlace
  after: FendlePlace
}

/** Null: the fendle isn't there. */
type FendlePlace = { parentId: FendleId | null } | null

type Person = { userId: AccountId; name: string | null }

/** What is known around a change, for all fendles that it names and those above them. */
export type Surroundings = {
  parentOf: ReadonlyMap<FendleId, FendleId | null>
  /** Who was let into each fendle itself, and whose it is. */
  peopleOfFendle: ReadonlyMap<FendleId, readonly Person[]>
  /** Who sees a note wherever it lies: its writer, and those with whom it is shared by itself. */
  peopleOfNote: ReadonlyMap<NoteId, readonly Person[]>
}

/** Somebody for whom a change shows or hides something, and how much. */
export type Sight = Person & { notes: number; fendles: number }

export type SightChange = { gained: Sight[]; lost: Sight[] }

/** What a device or the server knows of a library. */
export type SightReader = {
  /** Whoever makes the change. */
  me: AccountId
  /** Whether anybody shares anything with them. */
  shares(): Promise<boolean>
  around(change: LibraryChange): Promise<Surroundings>
  /** All that lies in some fendles, as it lies there now. */
  inside(fendleIds: readonly FendleId[]): Promise<Required<LibraryChange>>
}

/** Who sees notes and fendles only since a change, and who sees them no more. */
export async function readSightChange(
  { notes = [], fendles = [] }: LibraryChange,
  reader: SightReader,
): Promise<SightChange> {
  if (!(await reader.shares())) return { gained: [], lost: [] }
  const moves = { notes: [], fendles }
  const withFendles = compareSight(moves, await reader.around(moves), reader.me)
  const isNobody = withFendles.gained.length + withFendles.lost.length === 0
  // What lies in a fendle is only looked at where somebody comes or goes with it.
  const inside = isNobody ? [] : fendles.map(({ fendleId }) => fendleId)
  const found = inside.length > 0 ? await reader.inside(inside) : { notes: [], fendles: [] }
  const moved = new Set<string>([...inside, ...notes.map(({ noteId }) => noteId)])
  const whole = {
    notes: [...notes, ...found.notes.filter(({ noteId }) => !moved.has(noteId))],
    fendles: [...fendles, ...found.fendles.filter(({ fendleId }) => !moved.has(fendleId))],
  }
  return compareSight(whole, await reader.around(whole), reader.me)
}

/** Those whose people and places it takes to compare both sides. */
export function fendlesNamedBy({ notes = [], fendles = [] }: LibraryChange): FendleId[] {
  const named = [
    ...notes.flatMap(({ before, after }) => [...(before ?? []), ...after]),
    ...fendles.flatMap(({ fendleId, before, after }) =>
      [fendleId, before?.parentId, after?.parentId].filter((id) => id != null),
    ),
  ]
  return [...new Set(named)]
}

function compareSight(
  { notes, fendles }: Required<LibraryChange>,
  { parentOf, peopleOfFendle, peopleOfNote }: Surroundings,
  me: AccountId,
): SightChange {
  const [gained, lost] = [new Map<AccountId, Sight>(), new Map<AccountId, Sight>()]
  const places = new Map(fendles.map((move) => [move.fendleId, move]))
  const before = createViewers('before')
  const after = createViewers('after')

  /** Gives who sees a fendle on one side of the change, also because of one that it lies in. */
  function createViewers(side: 'before' | 'after') {
    const known = new Map<FendleId, People>()
    return function viewersOf(id: FendleId): People {
      const found = known.get(id)
      if (found) return found
      const move = places.get(id)
      const place = move ? move[side] : { parentId: parentOf.get(id) ?? null }
      const viewers: People = new Map()
      // Two moves that wait for each other can name a circle.
      known.set(id, viewers)
      if (place === null) return viewers
      addAll(viewers, place.parentId === null ? [] : viewersOf(place.parentId).values())
      addAll(viewers, peopleOfFendle.get(id) ?? [])
      return viewers
    }
  }
  function compare(saw: People, see: People, what: 'notes' | 'fendles'): void {
    for (const [people, others, sights] of [
      [see, saw, gained],
      [saw, see, lost],
    ] as const) {
      for (const { userId, name } of people.values()) {
        if (userId === me || others.has(userId)) continue
        const sight = sights.get(userId) ?? { userId, name, notes: 0, fendles: 0 }
        sights.set(userId, { ...sight, [what]: sight[what] + 1 })
      }
    }
  }

  for (const { fendleId } of fendles) compare(before(fendleId), after(fendleId), 'fendles')
  for (const { noteId, joins, ...move } of notes) {
    const anyway = peopleOfNote.get(noteId) ?? []
    const [saw, see]: [People, People] = [new Map(), new Map()]
    if (move.before) addAll(saw, anyway)
    addAll(see, anyway)
    if (joins) addAll(see, peopleOfNote.get(joins) ?? [])
    for (const id of move.before ?? []) addAll(saw, before(id).values())
    for (const id of move.after) addAll(see, after(id).values())
    compare(saw, see, 'notes')
  }
  return { gained: [...gained.values()], lost: [...lost.values()] }
}

type People = Map<AccountId, Person>

function addAll(people: People, more: Iterable<Person>): void {
  for (const person of more) people.set(person.userId, person)
}
