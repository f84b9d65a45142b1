import { type TaskItem, taskItems } from '@fendles/app/parts/tasks/taskItems'
import type { HomeTodayCard } from '@fendles/core/tasks/lists/homeToday'
import type { CardEntry } from '@fendles/core/tasks/lists/taskList'

export function todayItems(
  { entries, emptyLine, done, todayKey }: HomeTodayCard,
  { unfolded, zone }: { unfolded: ReadonlySet<string>; zone: string },
): TaskItem[] {
  const all: CardEntry[] = [...entries]
  if (emptyLine !== null) all.push({ kind: 'words', headline: emptyLine })
  if (done.length > 0) {
    const fold = { id: 'doneOnHome', label: 'Done today', count: done.length, rows: done }
    all.push({ kind: 'fold', ...fold })
  }
  const card = { key: 'home', head: null, day: todayKey, entries: all }
  // The rows already contain their checklists.
  return taskItems({ cards: [card] }, { checklists: null, unfolded, todayKey, zone })
}
