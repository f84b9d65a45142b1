import type { Capture } from '../../../base/frame/capture/CaptureLayer'
import type { CaptureDoor, CaptureDoorKey } from '../../../base/frame/capture/captureDoors'
import { openNoteBox, openTaskBox } from './quickAddBox'

const openings: { [Key in CaptureDoorKey]?: () => void } = { note: openNoteBox, task: openTaskBox }

/** What the capture button leads to. A kind of box is added with its door. */
export const captureDoors: Capture = {
  doors: [
    { key: 'note', label: 'Note', spokenLabel: 'New note' },
    { key: 'task', label: 'Task', spokenLabel: 'New task' },
  ],
  onChoose: ({ key }: CaptureDoor) => openings[key]?.(),
}
