import { FrameScroll } from '@fendles/app/base/frame/chrome/FrameScroll'
import { openSearch } from '@fendles/app/base/frame/navigation/openSearch'
import { Pager, usePager } from '@fendles/app/base/frame/Pager'
import { ScreenFrame } from '@fendles/app/base/frame/ScreenFrame'
import type { TaskItem } from '@fendles/app/parts/tasks/taskItems'
import { useReportVisibleTaskList } from '@fendles/app/parts/tasks/useReportVisibleTaskList'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { TaskListId } from '@fendles/core/tasks/lists/taskClasses'
import type { TasksLists } from '@fendles/core/tasks/lists/tasksLists'
import { HeaderCircles } from '@fendles/design/header/HeaderCircles'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { UnderlineTabs } from '@fendles/design/tabs/UnderlineTabs'
import { space } from '@fendles/design/tokens'
import { useFontScale } from '@fendles/design/type/fontScale'
import type { FlashListRef } from '@shopify/flash-list'
import { useDeferredValue, useRef, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { TaskListPane } from './TaskListPane'
import { TasksFendleChip } from './TasksFendleChip'
import { TasksFendlePicker } from './TasksFendlePicker'
import { TasksNotRead } from './TasksNotRead'
import { TasksPlaceholder } from './TasksPlaceholder'
import { useTasksFendle } from './tasksFendle'
import { useTasksClock, useTasksLists } from './useTasksLists'

const tabs = [
  { key: 'today', label: 'Today', hint: 'Shows the tasks for today' },
  { key: 'upcoming', label: 'Upcoming', hint: 'Shows the tasks for the days ahead' },
  { key: 'noDate', label: 'No date', hint: 'Shows the tasks that have no day' },
] as const

/** In points at normal text size. In a narrower window, the fendle's chip is below the title. */
const MIN_WIDTH_FOR_CHIP = 310

export function TasksScreen() {
  const { now, zone } = useTasksClock()
  const { lists, checklists, wholeLists, isError, refetch } = useTasksLists()
  const pager = usePager()
  const front = tabs[pager.page]?.key ?? 'today'
  const today = useRef<Pane>(null)
  const upcoming = useRef<Pane>(null)
  const noDate = useRef<Pane>(null)
  const panes = { today, upcoming, noDate }
  const fendle = useTasksFendle()
  const hasRoom = useWindowDimensions().width / useFontScale() >= MIN_WIDTH_FOR_CHIP
  const [isChoosing, setIsChoosing] = useState(false)
  const chip = <TasksFendleChip onPress={() => setIsChoosing(true)} />
  useReportVisibleTaskList({ list: front, fendleId: fendle?.id ?? null })
  const takesLong = useReadWait(lists === null && !isError)
  const loadedLists: Partial<TasksLists> = lists ?? {}
  // The other lists are drawn after the first one is visible.
  const drawsAll = useDeferredValue(loadedLists.upcoming !== undefined, false)

  const choose = (key: TaskListId) => {
    const page = tabs.findIndex((tab) => tab.key === key)
    if (page === pager.page) panes[key].current?.scrollToOffset({ offset: 0, animated: true })
    else pager.goTo(page)
  }
  return (
    <ScreenFrame
      testID="tasks"
      title="Tasks"
      controls={
        <>
          {hasRoom && chip}
          <HeaderCircles
            searchLabel="Search tasks"
            onSearch={() => openSearch({ fendleId: fendle?.id, onlyTasks: true })}
          />
        </>
      }
      band={
        <View style={styles.band}>
          {!hasRoom && chip}
          <UnderlineTabs
            label="Lists of tasks"
            tabs={tabs}
            position={pager.position}
            selected={front}
            onPress={choose}
            testID="task-lists"
          />
        </View>
      }
    >
      {lists ? (
        <Pager
          pager={pager}
          pages={tabs.map(({ key }) => {
            const list = loadedLists[key]
            if (!list || !(drawsAll || key === front)) return null
            return (
              <TaskListPane
                key={key}
                ref={panes[key]}
                list={list}
                wholeList={() => wholeLists?.()[key] ?? list}
                checklists={checklists}
                todayKey={dayKeyInZone(now, zone)}
                zone={zone}
                isInFront={key === front}
                testID={`task-list-${key}`}
              />
            )
          })}
        />
      ) : (
        <FrameScroll>
          {isError && <TasksNotRead onRetry={refetch} />}
          {takesLong && <TasksPlaceholder />}
        </FrameScroll>
      )}
      <TasksFendlePicker visible={isChoosing} onClose={() => setIsChoosing(false)} />
    </ScreenFrame>
  )
}

type Pane = FlashListRef<TaskItem>

const styles = StyleSheet.create({ band: { flex: 1, alignItems: 'flex-start', gap: space.s2 } })
