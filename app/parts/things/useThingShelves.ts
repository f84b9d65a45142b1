import { fileCountRead } from '@fendles/client/reads/files/listedFiles'
import { unparsedRecipes, unparsedRecipesRead } from '@fendles/client/reads/recipes/unparsedRecipes'
import { kindCountsInFendleRead, kindCountsRead } from '@fendles/client/reads/things/kindCounts'
import {
  isListedArticle,
  type ListedThing,
  linksWithoutThingRead,
} from '@fendles/client/reads/things/thingLists'
import { subtreeIds } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'
import { combineReads } from '../../base/library/combineReads'
import { type ReadResult, useRead } from '../../base/library/useRead'
import { useFendleTree } from '../fendles/fendleReads'
import { shelfKinds, type ThingShelfKind } from './shelfNouns'

type ThingShelf = { kind: ThingShelfKind; count: number; lastActivityAt: string }

/** All shelves of things except files, which `fileCountRead` counts. */
const KINDS = shelfKinds.filter(
  (kind): kind is Exclude<ThingShelfKind, 'file'> => !['note', 'task', 'file'].includes(kind),
)

/** The shelves that contain something, in the whole library or on a fendle, with the same counts as their lists. */
export function useThingShelves(fendleId: FendleId | null = null): ReadResult<ThingShelf[]> {
  const things = useRead(
    fendleId === null ? kindCountsRead(KINDS) : kindCountsInFendleRead(KINDS, fendleId),
  )
  const files = useRead(fileCountRead(fendleId))
  // These links and recipes aren't things yet, but the lists already show them.
  const links = useRead(linksWithoutThingRead())
  const recipes = useRead(unparsedRecipesRead(), unparsedRecipes)
  const { data: tree } = useFendleTree()
  const branch = fendleId === null ? null : subtreeIds(tree, fendleId)
  const isInScope = (fendles: ListedThing['fendles']) =>
    branch === null || fendles.some((fendle) => branch.has(fendle.fendleId))
  // Checks the fendles first, because reading the notes' texts takes longer.
  const articles = links.data.filter(
    (link) => isInScope(JSON.parse(link.fendles)) && isListedArticle(link),
  )
  const unread = recipes.data.filter(({ fendles }) => isInScope(fendles))
  const shelvesOf = (kind: ThingShelfKind, listed: readonly { updatedAt: string }[]) =>
    listed.map(({ updatedAt: lastActivityAt }) => ({ kind, count: 1, lastActivityAt }))
  const fileShelves = files.data.map(({ count, lastActivityAt }) => ({
    kind: 'file' as const,
    count,
    lastActivityAt: lastActivityAt ?? '',
  }))
  return {
    data: addUp([
      ...things.data,
      ...fileShelves,
      ...shelvesOf('article_paper', articles),
      ...shelvesOf('recipe', unread),
    ]),
    ...combineReads(things, files, links, recipes),
  }
}

function addUp(shelves: readonly ThingShelf[]): ThingShelf[] {
  const byKind = new Map<ThingShelfKind, ThingShelf>()
  for (const { kind, count, lastActivityAt } of shelves) {
    const { count: before = 0, lastActivityAt: latest = '' } = byKind.get(kind) ?? {}
    byKind.set(kind, {
      kind,
      count: before + count,
      lastActivityAt: [latest, lastActivityAt].sort().at(-1) ?? '',
    })
  }
  return [...byKind.values()].filter(({ count }) => count > 0)
}
