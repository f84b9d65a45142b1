import { FrameList } from '@fendles/app/base/frame/chrome/FrameList'
import { openArchive } from '@fendles/app/base/frame/navigation/openNoteList'
import { ScreenFrame } from '@fendles/app/base/frame/ScreenFrame'
import { ScreenReady } from '@fendles/app/base/reports/ScreenReady'
import { SelectableList } from '@fendles/app/parts/lists/selection/SelectableList'
import { selectableTask } from '@fendles/app/parts/lists/selection/selectableRow'
import { EmptyState, HeaderControl } from '@fendles/design'
import { ArchiveIcon, TasksKindIcon } from '@fendles/design/glyphs/icons'
import { ListSelectionMenu } from '@fendles/design/selection/ListSelectionMenu'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useState } from 'react'
import { TaskListItem } from '../lists/TaskListItem'
import { TasksFendleChip } from '../lists/TasksFendleChip'
import { TasksFendlePicker } from '../lists/TasksFendlePicker'
import { TasksNotRead } from '../lists/TasksNotRead'
import { TasksPlaceholder } from '../lists/TasksPlaceholder'
import { useTasksFendle } from '../lists/tasksFendle'
import { useDoneTasks } from './useDoneTasks'

export function DoneScreen() {
  const { items, isFetched, isError, refetch, hasMore, readMore, readAll } = useDoneTasks()
  const takesLong = useReadWait(!isFetched && !isError && items.length === 0)
  const [isChoosing, setIsChoosing] = useState(false)
  const fendle = useTasksFendle()

  function renderEmptyState() {
    if (items.length > 0) return undefined
    if (isError) return <TasksNotRead onRetry={refetch} />
    if (isFetched) {
      const headline = fendle ? `Nothing finished in ${fendle.name} yet` : 'Nothing finished yet'
      return <EmptyState glyph={TasksKindIcon} headline={headline} />
    }
    return takesLong ? <TasksPlaceholder /> : undefined
  }

  return (
    <SelectableList
      readAll={readAll}
      hasMore={hasMore}
      rows={items.flatMap((item) =>
        item.kind === 'row' ? [selectableTask(item.entry.row.task)] : [],
      )}
    >
      <ScreenReady ready={isFetched} />
      <ScreenFrame
        testID="done-tasks"
        title="Done"
        back="/tasks"
        controls={
          <>
            <ListSelectionMenu />
            <TasksFendleChip onPress={() => setIsChoosing(true)} />
            <HeaderControl glyph={ArchiveIcon} label="Archived notes" onPress={openArchive} />
          </>
        }
      >
        <FrameList
          data={items}
          keyExtractor={({ key }) => key}
          getItemType={({ kind }) => kind}
          onEndReached={readMore}
          renderRow={(item) => <TaskListItem item={item} />}
          foot={renderEmptyState()}
        />
        <TasksFendlePicker visible={isChoosing} onClose={() => setIsChoosing(false)} />
      </ScreenFrame>
    </SelectableList>
  )
}
