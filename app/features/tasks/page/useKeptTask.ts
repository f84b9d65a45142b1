import type { ThingId } from '@fendles/core/ids/recordId'
import { byChecklistOrder } from '@fendles/core/tasks/checklists/checklistLines'
import type { ChecklistLine } from '@fendles/core/tasks/lists/taskList'
import { createContext, useContext, useRef, useState } from 'react'
import type { PageTask } from './taskPageReads'

type Page = { task: PageTask | null; lines: readonly ChecklistLine[] }

type EditedTask = Page & { id: ThingId; isSaved: boolean }

/** `isSaved` is false if there was nothing to save, or if it failed. */
type EndEdit = (isSaved: boolean) => void

export const KeepOnPage = createContext<(taskId: ThingId) => EndEdit>(() => () => {})

/** Keeps a task or subtask on its page from `begin` to `end`. Call these when its field gets and loses the focus. */
export function useKeepOnPage(taskId: ThingId) {
  const keepOnPage = useContext(KeepOnPage)
  const endEdit = useRef<EndEdit>(null)
  return {
    begin() {
      endEdit.current = keepOnPage(taskId)
    },
    end(isSaved: boolean) {
      endEdit.current?.(isSaved)
    },
  }
}

/**
 * If another device deletes a task while somebody types its name or a new subtask here, the page still shows it.
 * Otherwise the caret would be lost, and the next keys could tick another task. Saving what was typed restores the task.
 */
export function useKeptTask(page: Page) {
  const [edited, setEdited] = useState<EditedTask | null>(null)
  const line = edited?.lines.find(({ subtask }) => subtask.id === edited.id)
  const isLineGone = line && !page.lines.some(({ key }) => key === line.key)
  if (edited?.isSaved && page.task && !isLineGone) setEdited(null)
  return {
    task: page.task ?? edited?.task ?? null,
    lines: isLineGone
      ? [...page.lines, line].sort((a, b) => byChecklistOrder(a.subtask, b.subtask))
      : page.lines,
    keepOnPage(id: ThingId): EndEdit {
      const kept = { ...page, id, isSaved: false }
      setEdited(kept)
      return (isSaved) =>
        setEdited((current) => {
          if (current !== kept) return current
          return isSaved ? { ...kept, isSaved } : null
        })
    },
  }
}
