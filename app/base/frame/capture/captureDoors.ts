import {
  type Glyph,
  NewEventIcon,
  NewPlaceIcon,
  NotesKindIcon,
  TasksKindIcon,
} from '@fendles/design/glyphs/icons'

/** `useCaptureDoors` chooses which of these the capture button offers. */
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
