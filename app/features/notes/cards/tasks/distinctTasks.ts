import type { TaskRow } from '@fendles/core/tasks/taskRow'

/** Removes duplicates if the same words were detected as a task twice. Keeps the more detailed one. */
export function distinctTasks(tasks: readonly TaskRow[]): TaskRow[] {
  const byWords = new Map<string, TaskRow>()
  for (const task of tasks) {
    const key = wordsKey(task)
    const before = byWords.get(key)
    if (!before || isMoreDetailed(task.text, before.text)) byWords.set(key, task)
  }
  return [...byWords.values()]
}

/** Tasks that aren't linked to words of the note are never duplicates. */
function wordsKey({ id, anchorHash, anchorStart, anchorEnd }: TaskRow): string {
  const isPlaced = anchorHash !== null && anchorStart !== null && anchorEnd !== null
  return isPlaced ? `${anchorHash}:${anchorStart}:${anchorEnd}` : id
}

/** Names are the most useful details, so the text with more capitalized words wins, and then the longer one. */
function isMoreDetailed(text: string, other: string): boolean {
  const more = countCapitalizedWords(text) - countCapitalizedWords(other)
  return more === 0 ? text.trim().length > other.trim().length : more > 0
}

function countCapitalizedWords(text: string): number {
  const [, ...words] = text.trim().split(/\s+/)
  return words.filter((word) => /^\p{Lu}/u.test(word)).length
}
