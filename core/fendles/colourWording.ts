import { type FendleId, idFrom } from '../ids/recordId'
import { startWithCapital } from '../values/startWithCapital'
import { readStoredFendleColour } from './colour'
import { planMissingColours } from './colourSettle'
import type { FendlePathNode } from './fendlePaths'
import type { FendleTree } from './fendleTree'

type ColouredTree = FendleTree<FendlePathNode & { color: string | null }>

/** Nested fendles show a tint of their top-level fendle's colour. */
export function fendleColourLabel(tree: ColouredTree, id: FendleId): string {
  const root = tree.rootOf(id)
  if (root && root.id !== id) return `${root.name}'s tint`
  return colourName(root?.color ?? null) ?? 'No colour'
}

export function newFendleColourLabel(tree: ColouredTree, parentId: FendleId | null): string {
  const root = parentId === null ? null : tree.rootOf(parentId)
  if (root) return `${root.name}'s tint`
  const name = colourName(nextFreeColour(tree))
  return name === null ? 'No colour — the twelve are all in use' : `${name} — the next free colour`
}

/** Null if the move keeps the colour. */
export function moveColourLine(
  tree: ColouredTree,
  { fendleId, parentId }: { fendleId: FendleId; parentId: FendleId | null },
): string | null {
  const newRoot = parentId === null ? null : tree.rootOf(parentId)
  if (newRoot) {
    return newRoot.id === tree.rootOf(fendleId)?.id
      ? null
      : `Its colour becomes ${newRoot.name}'s tint`
  }
  const fendle = tree.byId.get(fendleId)
  if (!fendle || fendle.parentId === null) return null
  const own = colourName(fendle.color)
  if (own !== null) return `Its colour becomes ${own.toLowerCase()}`
  const next = colourName(nextFreeColour(tree))
  return next === null
    ? 'It falls back to stone — the colours are all in use, and its name does the work'
    : `It takes the next free colour — ${next.toLowerCase()}`
}

/** Null if all colours are used. */
function nextFreeColour(tree: ColouredTree): string | null {
  const newcomer = { id: idFrom<FendleId>(''), name: '', color: null, count: 0 }
  // With a higher count, existing fendles without a colour get theirs first.
  const tops = tree.childrenOf(null).map((top) => ({ ...top, count: 1 }))
  const plan = planMissingColours([...tops, newcomer])
  return plan.find(({ id }) => id === newcomer.id)?.color ?? null
}

function colourName(stored: string | null): string | null {
  const colour = readStoredFendleColour(stored)
  if (colour.kind === 'none') return null
  const { custom, station } = colour.paint
  return custom?.toUpperCase() ?? startWithCapital(station)
}
