import type { FendleStation } from '@fendles/core/fendles/stations'
import type { ThingAttributes } from '@fendles/core/things/thingAttributes'
import type { ThingKind } from '@fendles/core/things/thingKinds'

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
  /** The note's name within the sample, from which its id is derived. */
  note: string
  daysAgo: number
  title?: string
  /** "{site}" stands for the address of the sample site, "{note rye loaf}" for the address of the note "rye loaf". */
  text: string
  pinned?: true
  /** Imported with many other notes, so its link hasn't been read. */
  isImported?: boolean
  pictures?: SamplePicture[]
  /** `sound` is the name of a file in `sounds/`, without ".wav". */
  recording?: { sound: string; speech: SampleSpeech[] }
  /** Names of files in `files/`. */
  files?: string[]
  about?: SampleThing[]
  events?: string[]
  /** The thing that was created from the note's web page. */
  page?: SampleThing
}

/** The name of a file in `pictures/` without ".webp", and what the picture shows. */
type SamplePicture = [file: string, description: string]

/** `starts` contains the second at which each word begins. */
export type SampleSpeech = { speaker: string; text: string; starts: number[]; end: number }

export type SampleTask = {
  task: string
  /** Counted from today. */
  day?: number
  time?: string
  repeat?: string
  doneDaysAgo?: number
}

export type SampleEvent = {
  event: string
  /** Counted from today. If missing, the date isn't known yet. */
  day?: number
  /** If missing, the event is all-day. An event that ends before its start time ends on the next day. */
  from?: string
  to?: string
  days?: number
  repeat?: string
  venue?: string
  /** The name of a saved place. */
  place?: string
  state?: 'attended' | 'cancelled'
  /** A booking code, or the address of the tickets. */
  tickets?: string
  link?: string
  guests?: ThingAttributes['event']['attendees']
}

/** Omits the kind, which is a separate property. */
type Details<Attributes> = {
  [Name in keyof Attributes as Name extends 'kind' ? never : Name]: Attributes[Name]
}

type SavedKind = Exclude<ThingKind, 'task' | 'event'>

/** If several notes mention a thing, only the first mention needs its details. */
export type SampleThing = {
  [Kind in SavedKind]: {
    kind: Kind
    name: string
    state?: string
    attributes?: Details<Partial<ThingAttributes[Kind]>>
    lat?: number
    lng?: number
    formattedAddress?: string
  }
}[SavedKind] & {
  /** Distinguishes the thing from another with the same name. */
  twin?: string
  /** If missing, the thing is as old as its note. Without a note, it is up to a year old. */
  daysAgo?: number
  stateDaysAgo?: number
  detailsReadDaysAgo?: number
  /** Names of files in `pictures/` without ".webp": a cover, poster or photo, and the site's icon. */
  picture?: string
  icon?: string
  pageText?: string
  /** The current price in the shop. */
  newPrice?: number
  recipe?: SamplePageRecipe
  /** What was different on the page when the note was saved. */
  before?: Partial<SamplePageRecipe>
  /**
   * What the person corrected before the page changed. `line` is part of the old line, `to` is the
   * whole new line.
   */
  corrections?: { line: string; to: string }[]
  /** A video in the note, and when it shows which steps of the recipe. */
  film?: { file: string; steps: { line: string; seconds: [from: number, to: number] }[] }
  /** The current step of a cooking session, counted from 1. */
  cookedUntil?: number
  made?: { daysAgo: number; note: string }[]
}

/** Most property names are from schema.org, as on web pages. */
export type SamplePageRecipe = {
  site: string
  language?: string
  /** The recipe is a video without written steps. */
  isFilm?: true
  recipeYield?: string
  prepTime?: string
  cookTime?: string
  totalTime?: string
  recipeCuisine?: string
  recipeCategory?: string
  suitableForDiet?: string
  recipeIngredient?: string[]
  recipeInstructions?: string[]
}

export type SampleConversation = {
  daysAgo: number
  recipe?: string
  turns: SampleTurn[]
}

export type SampleTurn = {
  /** "{site}" stands for the address of the sample's own site. */
  asks: string
  notes?: string[]
  /** A model's prepared answer. Without it, the server answers without a model. */
  model?: {
    answer?: string
    changes?: { kind: string; fendle?: string; text?: string }[]
    ends?: 'stopped' | 'broken'
  }
}
