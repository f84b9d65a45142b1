import { type AccountId, idFrom, type NoteId, newId } from '../core/ids/recordId'
import { paths } from '../core/wire/paths'
import type { ProposedAct } from '../server/librarian/acts/proposedAct'
import { mediansInTurn } from './mediansInTurn'
import { reportRatio } from './reportRatio'
import { requireOk } from './requireOk'
import { serverWithLibrary } from './serverWithLibrary'

const FENDLES = 60

const { server, person } = await serverWithLibrary('full')

/** Proposes a change set that files this many notes on new fendles. */
async function planShape(account: AccountId, noteCount: number): Promise<string> {
  const noteIds = Array.from({ length: noteCount }, (_, n) => idFrom<NoteId>(`note-${n}`))
  const acts = Array.from({ length: FENDLES }, (_, fendle): ProposedAct => {
    const itemIds = noteIds.filter((_, n) => n % FENDLES === fendle)
    const made = { fendleKey: newId(), name: `Subject ${fendle}`, description: null }
    return { opType: 'file_cluster', payload: { ...made, itemIds, unfileFromOthers: true } }
  })
  const plan = { account, source: 'rebuild', title: 'New shape', acts } as const
  return (await server.context.librarian.proposeActs(plan)) ?? ''
}

const large = await planShape(person.userId, 20_000)
const small = await planShape(person.userId, 2000)
const open = (id: string) => async () => {
  const answer = requireOk(await person.ask(paths.librarian.changeSet(id)))
  await answer.json()
}
const times = await mediansInTurn(15, [open(large), open(small)])
reportRatio('a new shape of 20,000 notes, against one of 2,000', times)
await server.stop()
