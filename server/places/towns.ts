import { join } from 'node:path'
import type { Coordinates } from '@fendles/core/places/mapRegion'
import { createFairQueue } from '../people/turns'
import { createThreads } from '../threads'
import type { NamedArea, Town, TownQuestion } from './townList'

// The towns of the world take a quarter of a second to read and memory to hold. So they live in a
// thread that begins with the first question.
const askApart = createThreads(join(import.meta.dirname, 'townsThread.ts'))
const inTurn = createFairQueue()

/** Who asks, so that nobody waits for all the questions of somebody else. */
type Asker = string

/** Towns whose name begins with these words. The largest come first, among those of one name the nearest. */
export function findTowns(asker: Asker, words: string, near: Coordinates | null): Promise<Town[]> {
  return ask(asker, { ask: 'find', words, near })
}

export function nearestTown(asker: Asker, position: Coordinates): Promise<Town | null> {
  return ask(asker, { ask: 'nearest', position })
}

/** What each name means, if it clearly means one town, region or country. */
export function areasNamed(asker: Asker, names: string[]): Promise<(NamedArea | null)[]> {
  return ask(asker, { ask: 'named', names })
}

function ask<Answer>(asker: Asker, question: TownQuestion): Promise<Answer> {
  return inTurn(asker, () => askApart<Answer>(question))
}
