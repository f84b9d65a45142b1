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
  /**
   * "{site}" stands for the sample's own pages, which are read like those of any site, and "{note rye loaf}"
   * for the address of a note.
   */
  text: string
  pinned?: true
  /** It came in with many others, so nobody has read its link. */
  isImported?: boolean
  pictures?: SamplePicture[]
  /** The file's name in `sounds/`, where a speech synthesizer says these words. */
  recording?: { sound: string; speech: SampleSpeech[] }
  /** Names in `files/`. */
  files?: string[]
  about?: SampleThing[]
  /** The names of events that it is about. */
  events?: string[]
  /** What the page became that the note was saved for. */
  page?: SampleThing
}

/** The file's name in `pictures/` and what it shows. */
type SamplePicture = [file: string, description: string]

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
  /** Without one, nobody knows yet when it will be. */
  day?: number
  /** Without times it takes whole days. One that ends before it starts ends on the next day. */
  from?: string
  to?: string
  days?: number
  repeat?: string
  /** Where it is, in words, or the name of a saved place. */
  venue?: string
  place?: string
  state?: 'attended' | 'cancelled'
  /** A booking code, or the address where the tickets are. */
  tickets?: string
  link?: string
  guests?: ThingAttributes['event']['attendees']
}

/** Without the kind, which stands beside them. */
type Details<Attributes> = {
  [Name in keyof Attributes as Name extends 'kind' ? never : Name]: Attributes[Name]
}

type SavedKind = Exclude<ThingKind, 'task' | 'event'>

/**
 * Anything else that one saves: a place, a book, a recipe. What several notes name is described where
 * the library, read from top to bottom, has it first.
 */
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
  /** Tells it from another of its name. */
  twin?: string
  /** Without it, a thing is as old as its note, or some months if it has none. */
  daysAgo?: number
  stateDaysAgo?: number
  /** When its page was read, which is where its details are from. */
  readDaysAgo?: number
  /** Names in `pictures/`: a cover, a poster or a photo, and a site's icon. */
  picture?: string
  icon?: string
  /** What its page says, where the sample's own site has one for it. */
  says?: string
  /** What its shop asks by now. */
  newPrice?: number
  /** What its page says of a recipe. */
  recipe?: SamplePageRecipe
  /** What the page said when the note was saved. */
  before?: Partial<SamplePageRecipe>
  /** What the person changed then: lines that begin with these words, or hold them. */
  corrections?: { line: string; to: string }[]
  /** A video of the note, and where in it steps of the recipe are shown. */
  film?: { file: string; steps: { line: string; seconds: [from: number, to: number] }[] }
  /** The step, from 1 on, at which a cook of the recipe stands. */
  cookedUntil?: number
  /** Times that it was made, with a word on each. */
  made?: { daysAgo: number; note: string }[]
}

/** In the words of schema.org, as pages have it. */
export type SamplePageRecipe = {
  site: string
  language?: string
  /** Its steps are shown and never written down. */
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
  /** The name of the recipe that it is about. */
  recipe?: string
  turns: SampleTurn[]
}

export type SampleTurn = {
  /** "{site}" stands for the sample's own pages. */
  asks: string
  /** The names of the notes that the question points at. */
  notes?: string[]
  /** What a model once made of it. Otherwise the server answers by its own rules. */
  model?: {
    says?: string
    changes?: { kind: string; fendle?: string; text?: string }[]
    /** The person stopped it there, or it broke off. */
    ends?: 'stopped' | 'broken'
  }
}
