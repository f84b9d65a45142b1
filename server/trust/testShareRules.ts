import { DatabaseSync } from 'node:sqlite'
import { Sql } from '@fendles/core/schema/sql'

type Filing = { account: string; item_id: string; category_id: string }
type Fendle = {
  account: string
  id: string
  parent_id: string | null
  name: string
  isDeleted: 0 | 1
}
type Note = { account: string; id: string; content: string; text: string; isDeleted: 0 | 1 }
type Share = {
  account: string
  kind: string
  target: string
  member: string
  state: string
  role: string
  revision: number
  ended_at: number
  notes_stay: number
}

export type ShareRules = ReturnType<typeof whatSharesAllow>

/**
 * Works out who can see what, from the shares in a server's database. Uses none of the server's code, so that tests can
 * find faults in that code.
 */
export function whatSharesAllow(serverFile: string) {
  const db = new DatabaseSync(serverFile, { readOnly: true })
  db.exec('BEGIN')
  const all = <Row>(sql: Sql) => db.prepare(sql).all() as Row[]
  const notes = all<Note>(
    Sql`SELECT account, id, content, deleted_at IS NOT NULL AS isDeleted, concat_ws(' ', title, content, (
        SELECT group_concat(filename, ' ') FROM attachments a
        WHERE a.account = i.account AND a.item_id = i.id)) AS text
      FROM items i`,
  )
  const filings = all<Filing>(Sql`SELECT * FROM item_categories WHERE deleted_at IS NULL`)
  const allFendles = all<Fendle>(
    Sql`SELECT account, id, parent_id, name, deleted_at IS NOT NULL AS isDeleted FROM categories`,
  )
  const fendles = allFendles.filter(({ isDeleted }) => !isDeleted)
  const things = all<{ account: string; name: string }>(Sql`SELECT account, name FROM entities`)
  const shares = all<Share>(Sql`SELECT * FROM shares WHERE member IS NOT NULL`)
  db.close()

  const noteById = new Map(notes.map((note) => [note.id, note]))
  const fendleById = new Map(fendles.map((fendle) => [fendle.id, fendle]))

  function withParents(id: string | null): Fendle[] {
    const fendle = id === null ? undefined : fendleById.get(id)
    return fendle ? [fendle, ...withParents(fendle.parent_id)] : []
  }
  /** The shares of a fendle and of all fendles that contain it. */
  const sharesAround = (fendleId: string) =>
    withParents(fendleId).flatMap(({ id }) => shares.filter(({ target }) => target === id))

  const rolesOnFendle = (person: string, fendleId: string) =>
    sharesAround(fendleId).flatMap(({ member, state, role }) =>
      member === person && state === 'active' ? role : [],
    )

  const decidedAt = ({ notes_stay, ended_at, revision }: Share) =>
    notes_stay ? ended_at : revision

  /** The share that says whether the notes of its member may be on a fendle: an active one, or the last that has ended. */
  const lastDecision = (member: string, fendleId: string) =>
    sharesAround(fendleId)
      .filter((one) => one.member === member)
      .sort(
        (a, b) =>
          Number(a.state === 'active') - Number(b.state === 'active') ||
          decidedAt(a) - decidedAt(b),
      )
      .at(-1)

  function rolesOnNote(person: string, note: Note): string[] {
    if (note.isDeleted || note.account === person) return []
    const byItself = shares.filter(({ target, member, state }) => {
      return target === note.id && member === person && state === 'active'
    })
    const byFendles = filings
      .filter(({ item_id }) => item_id === note.id)
      .flatMap((filing) => {
        const fendle = fendleById.get(filing.category_id)
        if (!fendle) return []
        const isGuest = fendle.account !== note.account
        if (isGuest && !lastDecision(note.account, fendle.id)?.notes_stay) return []
        return fendle.account === person ? ['editor'] : rolesOnFendle(person, fendle.id)
      })
    return [...byItself.map(({ role }) => role), ...byFendles]
  }

  const strongest = (roles: string[]) => (roles.includes('editor') ? 'editor' : roles[0])
  const visible = <Row extends { id: string }>(rows: Row[], rolesOf: (row: Row) => string[]) =>
    rows.flatMap((row) => {
      const role = strongest(rolesOf(row))
      return role ? [{ ...row, role }] : []
    })

  const notesFor = (person: string) => visible(notes, (note) => rolesOnNote(person, note))
  const fendlesFor = (person: string) =>
    visible(fendles, ({ id, account }) => (account === person ? [] : rolesOnFendle(person, id)))

  return {
    textOf: (noteId: string) => noteById.get(noteId)?.text ?? '',
    notesFor,
    fendlesFor,
    /** All text that the person may read. */
    knownTo: (person: string) =>
      [
        ...notes.filter(({ account }) => account === person),
        ...notesFor(person),
        ...[...allFendles, ...things].filter(({ account }) => account === person),
        ...fendlesFor(person),
      ]
        .map((row) => ('text' in row ? row.text : row.name))
        .join(),
  }
}
