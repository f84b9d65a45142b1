import { useMoment } from '@fendles/app/base/dates/useMoment'
import type { Capture } from '@fendles/app/base/frame/capture/CaptureLayer'
import type { CaptureDoor, CaptureDoorKey } from '@fendles/app/base/frame/capture/captureDoors'
import { dayInFront } from '@fendles/app/parts/capture/dayInFront'
import { openEventBox, openNoteBox, openTaskBox } from '@fendles/app/parts/capture/quickAddBox'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { useSyncExternalStore } from 'react'

const openings: { [Key in CaptureDoorKey]?: () => void } = {
  note: openNoteBox,
  task: openTaskBox,
  event: () => openEventBox(),
}

/** Each of these also needs a function in `openings`. */
const doors: CaptureDoor[] = [
  { key: 'note', label: 'Note', spokenLabel: 'New note' },
  { key: 'task', label: 'Task', spokenLabel: 'New task' },
  { key: 'event', label: 'Event', spokenLabel: 'New event' },
]

/** The choices of the capture button. Tasks aren't offered while a past day is open. */
export function useCaptureDoors(): Capture {
  const day = useSyncExternalStore(dayInFront.subscribe, dayInFront.get)
  const { now, zone } = useMoment()
  const isOver = day !== null && day < dayKeyInZone(now, zone)
  return {
    doors: isOver ? doors.filter(({ key }) => key !== 'task') : doors,
    onChoose: ({ key }) => openings[key]?.(),
  }
}
