import type { Moment } from '@fendles/app/base/dates/useMoment'
import { dayToken } from '@fendles/app/parts/things/thingDates'
import { seriesPosition } from '@fendles/app/parts/things/thingFacts'
import type { SavedThing } from '@fendles/client/reads/savedThings'
import { parseThingAttributes } from '@fendles/core/things/thingAttributes'
import { thingPictureUrl } from '@fendles/core/things/thingPicture'
import { count } from '@fendles/core/wording/count'
import { durationWording } from '@fendles/core/wording/durationWording'
import { factLine } from '@fendles/core/wording/factLine'

type FilmAttributes = Extract<SavedThing['attributes'], { kind: 'movie_tv' }>

const GENRES_SHOWN = 2
const CAST_SHOWN = 4

export function filmModel(thing: SavedThing, moment: Moment) {
  const film = parseThingAttributes('movie_tv', thing.attributes)
  const genres = film.genres?.slice(0, GENRES_SHOWN).join(', ')
  const cast = film.cast?.flatMap((name) => name.trim() || []).slice(0, CAST_SHOWN) ?? []
  return {
    posterUrl: thingPictureUrl(film),
    metaLine: factLine([film.director, film.year, filmLength(film), genres]),
    castLine: cast.length > 0 ? `With ${cast.join(', ')}` : null,
    state: watchingState(thing, film, moment),
    match: matchRow(thing, film, moment),
  }
}

function filmLength({ subtype, seasons = 0, runtimeMinutes }: FilmAttributes): string | null {
  if (subtype !== 'series') return durationWording(runtimeMinutes)
  return seasons > 0 ? count(seasons, 'season') : null
}

type WatchingState = { title: string; qualifier: string | null; isWatched: boolean }

function watchingState(thing: SavedThing, film: FilmAttributes, moment: Moment): WatchingState {
  const day = dayToken(thing.stateAt, moment)
  const isWatched = thing.state === 'watched'
  if (isWatched) return { title: 'Watched', qualifier: day && ` · ${day}`, isWatched }
  if (thing.state !== 'watching') return { title: 'Not watched yet', qualifier: null, isWatched }
  const progress = seriesPosition(film.position) ?? (day && `since ${day}`)
  return { title: 'Watching', qualifier: progress && ` · ${progress}`, isWatched }
}

export function isMatched({ tmdbId }: FilmAttributes): boolean {
  return (tmdbId?.trim() ?? '') !== ''
}

type MatchRow = { title: string; meta: string | null; spokenLabel: string; isMatched: boolean }

function matchRow({ attributeMeta }: SavedThing, film: FilmAttributes, moment: Moment): MatchRow {
  if (!isMatched(film)) {
    const title = 'Look it up on TMDB'
    return { title, meta: null, spokenLabel: title, isMatched: false }
  }
  const day = dayToken(attributeMeta.tmdbId?.fetchedAt, moment)
  const meta = day && `read ${day}`
  const title = 'TMDB'
  const label = meta ? `${title}, ${meta}` : title
  return { title, meta, spokenLabel: `${label} — look it up again`, isMatched: true }
}

export function matchSummary(film: FilmAttributes): string {
  if (!isMatched(film)) return 'Not matched on TMDB'
  const type = film.subtype && FILM_TYPES[film.subtype]
  return factLine([film.year, type]) ?? 'Matched on TMDB'
}

export const FILM_TYPES = { film: 'Film', series: 'Series' }

export function nameWithYear(thing: SavedThing): string {
  const { year } = parseThingAttributes('movie_tv', thing.attributes)
  const name = thing.name.trim()
  return year === undefined || name.includes(`(${year})`) ? name : `${name} (${year})`
}
