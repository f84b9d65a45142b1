import {
  type Glyph,
  NewEventIcon,
  NewPlaceIcon,
  NotesKindIcon,
  TasksKindIcon,
} from '@fendles/design/glyphs/icons'

/** What the capture button can create. `useCaptureDoors` chooses which of these it offers. */
export type CaptureDoorKey = 'note' | 'task' | 'event' | 'place'

export type CaptureDoor = {
  key: CaptureDoorKey
  label: string
  spokenLabel: string
}

export const captureGlyphs: Record<CaptureDoorKey, Glyph> = {
  note: NotesKindIcon,
  task: TasksKindIcon,
  event: NewEventIcon,
  place: NewPlaceIcon,
}
