import type { Capture } from '../../frame/capture/CaptureLayer'
import { openNoteBox } from './quickAddBox'

/** What the capture button leads to. A kind of box is added with its door. */
export const captureDoors: Capture = {
  doors: [{ key: 'note', label: 'Note', spokenLabel: 'New note' }],
  onChoose: openNoteBox,
}
