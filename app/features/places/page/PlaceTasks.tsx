import { useMoment } from '@fendles/app/base/dates/useMoment'
import { useRead } from '@fendles/app/base/library/useRead'
import { DocumentBand } from '@fendles/app/parts/documents/DocumentBand'
import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { useHeldWhileTicking } from '@fendles/app/parts/tasks/freshTicks'
import { TaskRow } from '@fendles/app/parts/tasks/TaskRow'
import { openTasksWithThingRead } from '@fendles/client/reads/tasks/taskReads'
import type { SavedThing } from '@fendles/client/reads/things/savedThings'
import { containsWholeWords } from '@fendles/core/ids/textFolding'
import { tasksByDay } from '@fendles/core/tasks/lists/taskBands'
import { taskRowFromRead } from '@fendles/core/tasks/taskRow'
import { View } from 'react-native'

type Props = { placeId: SavedThing['thingId']; name: string }

/** Open tasks that mention this place, from the notes about it. */
export function PlaceTasks({ placeId, name }: Props) {
  const { now, zone } = useMoment()
  const { data } = useRead(openTasksWithThingRead(placeId), (rows) => rows.map(taskRowFromRead))
  const open = useHeldWhileTicking(data)
  const naming = open.filter(({ text }) => containsWholeWords(text, name))
  const entries = tasksByDay(naming, { now, zone, checklists: null })
  if (entries.length === 0) return null
  return (
    <DocumentBand label="To do here" testID="place-tasks">
      <View style={documentStyles.margins}>
        {entries.map((entry, index) => (
          <TaskRow key={entry.row.key} entry={entry} last={index === entries.length - 1} />
        ))}
      </View>
    </DocumentBand>
  )
}
