import { join } from 'node:path'
import type { Coordinates } from '@fendles/core/places/mapRegion'
import { createFairQueue } from '../people/createFairQueue'
import { createThreads } from '../threads'
import type { NamedArea, Town, TownQuestion } from './townList'

// Loading all towns of the world takes time and a lot of memory, so they live in a worker thread that starts with the
// first request.
const runInThread = createThreads(join(import.meta.dirname, 'townsThread.ts'))
// Accounts take turns, so that many requests from one account don't hold up the others.
const inTurn = createFairQueue()

/** Exact matches come first, then larger towns. With `near`, towns with the same name are sorted by distance. */
export function findTowns(
  account: string,
  terms: string,
  near: Coordinates | null,
): Promise<Town[]> {
  return ask(account, { ask: 'find', terms, near })
}

export function nearestTown(account: string, position: Coordinates): Promise<Town | null> {
  return ask(account, { ask: 'nearest', position })
}

/** Null for names that are unknown or ambiguous. */
export function areasNamed(account: string, names: string[]): Promise<(NamedArea | null)[]> {
  return ask(account, { ask: 'named', names })
}

function ask<Answer>(account: string, question: TownQuestion): Promise<Answer> {
  return inTurn(account, () => runInThread<Answer>(question))
}
