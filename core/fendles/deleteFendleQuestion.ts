import type { FendleId } from '../ids/recordId'
import { count } from '../wording/count'
import { type Decision, decision } from '../wording/decision'
import type { FendlePathNode } from './fendlePaths'
import { type FendleTree, subtreeIds } from './fendleTree'

/** How many notes and tasks are directly on a fendle. A note that consists only of a task counts as a task. */
export type FendleHoldings = { noteCount: number; taskCount: number }

/** `othersNotes` is how many notes were left on the fendle by people who can no longer see it. */
export function deleteFendleQuestion(
  tree: FendleTree,
  { id, name }: FendlePathNode,
  { othersNotes, ...own }: FendleHoldings & { othersNotes: number },
): Decision {
  const sentences = [
    holdingsSentence(own),
    othersNotes > 0 &&
      `The ${count(othersNotes, 'note')} others added ${othersNotes === 1 ? 'goes' : 'go'} back to them.`,
    childrenSentence(tree, id),
  ]
  return decision({
    question: `Delete "${name}"`,
    body: sentences.filter(Boolean).join(' '),
    confirm: 'Delete',
    destructive: true,
  })
}

function holdingsSentence({ noteCount, taskCount }: FendleHoldings): string {
  const notes = noteCount > 0 && count(noteCount, 'note')
  const tasks = taskCount > 0 && count(taskCount, 'task')
  const held = [notes, tasks].filter(Boolean).join(' and ')
  if (held === '') return ''
  return noteCount + taskCount === 1
    ? `Its ${held} is kept. It stays in your Library, and moves to your Inbox if this was its only fendle.`
    : `Its ${held} are kept. They stay in your Library, and anything filed only here moves to your Inbox.`
}

function childrenSentence(tree: FendleTree, id: FendleId): string {
  const children = tree.childrenOf(id)
  if (children.length === 0) return ''
  if (children.length > 2) return `Its ${children.length} sub-fendles move up a level.`
  const named = children.map((child) => {
    const inside = subtreeIds(tree, child.id).size - 1
    if (inside === 0) return child.name
    return `${child.name} and its ${inside} ${inside === 1 ? 'sub-fendle' : 'sub-fendles'}`
  })
  const isSingle = children.length === 1 && children.every(({ id }) => !tree.childrenOf(id).length)
  return `${named.join(' and ')} ${isSingle ? 'moves' : 'move'} up a level.`
}
