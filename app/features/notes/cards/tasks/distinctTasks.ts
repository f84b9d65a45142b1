import type { TaskRow } from '@fendles/core/tasks/taskRow'

/** The same words can have been found as a task twice. The row that says more of them stays. */
export function distinctTasks(tasks: readonly TaskRow[]): TaskRow[] {
  const byWords = new Map<string, TaskRow>()
  for (const task of tasks) {
    const key = wordsKey(task)
    const before = byWords.get(key)
    if (!before || saysMore(task.text, before.text)) byWords.set(key, task)
  }
  return [...byWords.values()]
}

/** Tasks that stand for no words of the note are all different. */
function wordsKey({ id, anchorHash, anchorStart, anchorEnd }: TaskRow): string {
  const isPlaced = anchorHash !== null && anchorStart !== null && anchorEnd !== null
  return isPlaced ? `${anchorHash}:${anchorStart}:${anchorEnd}` : id
}

function saysMore(text: string, other: string): boolean {
  const more = countNames(text) - countNames(other)
  return more === 0 ? text.trim().length > other.trim().length : more > 0
}

/** Words with a capital, but for the first one. */
function countNames(text: string): number {
  const [, ...words] = text.trim().split(/\s+/)
  return words.filter((word) => /^[A-Z]/.test(word)).length
}
