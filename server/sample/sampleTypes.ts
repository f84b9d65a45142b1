import type { FendleStation } from '@fendles/core/fendles/stations'
import type { ThingAttributes } from '@fendles/core/things/thingAttributes'
import type { ThingKind } from '@fendles/core/things/thingKinds'

/** Days are counted from today on, and clock times are the person's own. */
export type SampleFendle = {
  name: string
  icon?: string
  colour?: FendleStation
  description?: string
  holds?: SampleEntry[]
  fendles?: SampleFendle[]
}

export type SampleEntry = SampleNote | SampleTask | SampleEvent | SampleThing

export type SampleNote = {
  /** Names the note here and gives it its id. */
  note: string
  daysAgo: number
  title?: string
  /** "{site}" stands for the sample's own pages, which are read like those of any site. */
  text: string
  pinned?: true
  pictures?: SamplePicture[]
  /** The file's name in `sounds/`, where a speech synthesizer says these words. */
  recording?: { sound: string; speech: SampleSpeech[] }
  about?: SampleThing[]
}

/** The file's name in `pictures/` and what it shows. */
export type SamplePicture = [file: string, description: string]

/** `starts` has the second at which each word begins. */
export type SampleSpeech = { speaker: string; text: string; starts: number[]; end: number }

export type SampleTask = {
  task: string
  day?: number
  time?: string
  repeat?: string
  doneDaysAgo?: number
}

export type SampleEvent = {
  event: string
  day: number
  /** Without times it takes whole days. */
  from?: string
  to?: string
  days?: number
  repeat?: string
  venue?: string
}

type SavedKind = Exclude<ThingKind, 'task' | 'event'>

/** Anything else that one saves: a place, a book, a recipe. */
export type SampleThing = {
  [Kind in SavedKind]: {
    kind: Kind
    name: string
    state?: string
    attributes?: Omit<Partial<ThingAttributes[Kind]>, 'kind'>
    lat?: number
    lng?: number
    formattedAddress?: string
  }
}[SavedKind]
