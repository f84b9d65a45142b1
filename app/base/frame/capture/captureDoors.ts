import {
  type Glyph,
  NewEventIcon,
  NewPlaceIcon,
  NotesKindIcon,
  TasksKindIcon,
} from '@fendles/design/glyphs/icons'

/** What one can capture, each by a door above the capture button. */
export type CaptureDoorKey = 'note' | 'task' | 'event' | 'place'

export type CaptureDoor = {
  key: CaptureDoorKey
  label: string
  /** What a screen reader says in place of the label. */
  spokenLabel: string
}

export const captureGlyphs: Record<CaptureDoorKey, Glyph> = {
  note: NotesKindIcon,
  task: TasksKindIcon,
  event: NewEventIcon,
  place: NewPlaceIcon,
}
