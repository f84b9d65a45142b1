import { dropIndex } from '@fendles/app/parts/lists/dropIndex'
import { useReorderTask } from '@fendles/app/parts/tasks/taskActions'
import type { TaskItem } from '@fendles/app/parts/tasks/taskItems'
import { taskOrderGroups, withHiddenTasks } from '@fendles/app/parts/tasks/taskOrderGroups'
import type { FlashListRef } from '@shopify/flash-list'
import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react'
import { type SharedValue, useSharedValue } from 'react-native-reanimated'

type RowItem = Extract<TaskItem, { kind: 'row' }>

/** `dropAt` is the position of the line that shows where the row would be dropped. */
export type RowDrag = { item: RowItem; top: number; dropAt: number | null }

type RowReorder = {
  drag: RowDrag | null
  offset: SharedValue<number>
  hasHandle(item: TaskItem): boolean
  /** Null if the row can't be reordered. */
  handleOf(item: TaskItem): HandleActions | null
}

type HandleActions = {
  title: string
  place: { index: number; count: number }
  onLift(): void
  onDrag(offset: number): void
  onDrop(): void
  onStep(step: 1 | -1): void
}

/** The positions of the rows that can be reordered together, and the dragged row's old and new index. */
type Measured = { frames: { top: number; bottom: number }[]; from: number; to: number }

/** `wholeItems` returns the list without its filter by fendle. */
export function useRowDrag(
  list: RefObject<FlashListRef<TaskItem> | null>,
  { items, wholeItems }: { items: readonly TaskItem[]; wholeItems(): readonly TaskItem[] },
): RowReorder {
  const reorder = useReorderTask()
  const groups = taskOrderGroups(items)
  const offset = useSharedValue(0)
  const [drag, setDrag] = useState<RowDrag | null>(null)
  const measured = useRef<Measured | null>(null)

  /** Null if the list hasn't drawn all of these rows. */
  const framesOf = (taskIds: ReadonlySet<string>) => {
    if (!list.current) return null
    const { current } = list
    const start = current.getFirstItemOffset() - current.getAbsoluteLastScrollOffset()
    const frames = items.flatMap((item, index) => {
      const isWanted = item.kind === 'row' && taskIds.has(item.entry.row.task.id)
      const frame = isWanted && current.getLayout(index)
      return frame ? { top: start + frame.y, bottom: start + frame.y + frame.height } : []
    })
    return frames.length === taskIds.size ? frames : null
  }

  const moveTo = (taskId: string, targetIndex: (from: number, last: number) => number) => {
    const shown = groups.get(taskId) ?? []
    const from = shown.findIndex(({ id }) => id === taskId)
    const toIndex = targetIndex(from, shown.length - 1)
    if (from === -1 || toIndex === from) return null
    const whole = withHiddenTasks(wholeItems(), shown)
    return reorder({ shown, movedId: taskId, toIndex, whole })
  }

  const order = () => [...groups.keys()].join()

  /**
   * `by` adds up steps from the keyboard or a screen reader until the list shows the last move.
   * `before` is the order before that move, or null if no move is pending.
   */
  const steps = useRef({ taskId: '', by: 0, before: null as string | null })
  async function applySteps(): Promise<void> {
    const { taskId, by } = steps.current
    const moving = moveTo(taskId, (from, last) => Math.max(0, Math.min(last, from + by)))
    steps.current = { taskId, by: 0, before: moving && order() }
    if ((await moving) === false) steps.current.before = null
  }
  const applyNextSteps = useEffectEvent(() => {
    const { by, before } = steps.current
    // Until the list shows the last move, another move would be rejected.
    if (before === null || before === order()) return
    steps.current.before = null
    if (by !== 0) void applySteps()
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when the list has changed
  useEffect(() => applyNextSteps(), [items])

  const hasHandle = (item: TaskItem) => item.kind === 'row' && groups.has(item.entry.row.task.id)

  const handleOf = (item: TaskItem): HandleActions | null => {
    if (item.kind !== 'row') return null
    const { task } = item.entry.row
    const shown = groups.get(task.id)
    if (!shown) return null
    const from = shown.indexOf(task)
    return {
      title: item.entry.row.title,
      place: { index: from, count: shown.length },
      onLift: () => {
        const frames = framesOf(new Set(shown.map(({ id }) => id)))
        const frame = frames?.[from]
        if (!frames || !frame) return
        measured.current = { frames, from, to: from }
        offset.set(0)
        setDrag({ item, top: frame.top, dropAt: null })
      },
      onDrag: (by) => {
        if (measured.current === null) return
        offset.set(by)
        const { frames } = measured.current
        const to = dropIndex(
          frames.map(({ top, bottom }) => (top + bottom) / 2),
          from,
          by,
        )
        if (to === measured.current.to) return
        measured.current.to = to
        const dropAt = to === from ? null : frames[to]?.[to < from ? 'top' : 'bottom']
        setDrag((current) => current && { ...current, dropAt: dropAt ?? null })
      },
      onDrop: async () => {
        const to = measured.current?.to ?? from
        measured.current = null
        await moveTo(task.id, () => to)
        setDrag(null)
      },
      onStep: (step) => {
        const { taskId, by, before } = steps.current
        steps.current = { taskId: task.id, by: taskId === task.id ? by + step : step, before }
        if (before === null) void applySteps()
      },
    }
  }
  return { drag, offset, hasHandle, handleOf }
}
