import { join } from 'node:path'
import type { Coordinates } from '@fendles/core/places/mapRegion'
import { createFairQueue } from '../people/createFairQueue'
import { createThreads } from '../threads'
import type { NamedArea, Town, TownQuestion } from './townList'

// Loading all towns of the world takes a quarter of a second and a lot of memory, so they live in a worker thread that
// starts with the first request.
const runInThread = createThreads(join(import.meta.dirname, 'townsThread.ts'))
const inTurn = createFairQueue()

/** The account that asks. Accounts take turns, so that nobody has to wait for all requests of another one. */
type Asker = string

/** Exact matches come first, then larger towns. Towns with the same name are sorted by distance. */
export function findTowns(asker: Asker, terms: string, near: Coordinates | null): Promise<Town[]> {
  return ask(asker, { ask: 'find', terms, near })
}

export function nearestTown(asker: Asker, position: Coordinates): Promise<Town | null> {
  return ask(asker, { ask: 'nearest', position })
}

/** Null for names that are unknown or ambiguous. */
export function areasNamed(asker: Asker, names: string[]): Promise<(NamedArea | null)[]> {
  return ask(asker, { ask: 'named', names })
}

function ask<Answer>(asker: Asker, question: TownQuestion): Promise<Answer> {
  return inTurn(asker, () => runInThread<Answer>(question))
}
