import { type Decision, decision } from '../wording/decision'
import type { FendlePathNode } from './fendlePaths'
import { type FendleTree, subtreeIds } from './fendleTree'

/** Asks before a fendle goes, and says what becomes of all that it holds. */
export function deleteFendleQuestion(
  tree: FendleTree,
  { id, name }: FendlePathNode,
  /** The notes on it; null while they aren't counted. */
  noteCount: number | null,
): Decision {
  return decision({
    question: `Delete "${name}"`,
    body: [notesSentence(noteCount ?? 0), childrenSentence(tree, id)].filter(Boolean).join(' '),
    confirm: 'Delete',
    destructive: true,
  })
}

function notesSentence(count: number): string {
  if (count === 0) return ''
  return count === 1
    ? 'Its 1 item is kept. It stays in your Library, and moves to your Inbox if this was its only fendle.'
    : `Its ${count} items are kept. They stay in your Library, and anything filed only here moves to your Inbox.`
}

function childrenSentence(tree: FendleTree, id: string): string {
  const children = tree.childrenOf(id)
  if (children.length === 0) return ''
  if (children.length > 2) return `Its ${children.length} sub-fendles move up a level.`
  const named = children.map((child) => {
    const inside = subtreeIds(tree, child.id).size - 1
    if (inside === 0) return child.name
    return `${child.name} and its ${inside} ${inside === 1 ? 'sub-fendle' : 'sub-fendles'}`
  })
  const isSingle = children.length === 1 && !tree.childrenOf(children[0]?.id ?? '').length
  return `${named.join(' and ')} ${isSingle ? 'moves' : 'move'} up a level.`
}
