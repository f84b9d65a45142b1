import type { AccountId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { parseThingAttributes } from '@fendles/core/things/thingAttributes'
import { isSameValue } from '@fendles/core/values/isSameValue'
import type {
  LookUpAgainAnswer,
  LookUpAgainRequest,
  ProvidersResult,
} from '@fendles/core/wire/lookUpAgain'
import type { PagePictures } from '../files/pagePictures'
import type { Thing } from '../operations/thingOf'
import type { AccountRows } from '../storage/accountRows'
import type { Film, FilmCatalogue } from './filmCatalogue'
import { type Details, detailsOf, writeDetails } from './thingDetails'

const SOURCE = 'film_catalogue'
const LISTS = ['stream', 'free', 'ads', 'rent', 'buy'] as const

type Parts = { rows: AccountRows; films: FilmCatalogue; pagePictures: PagePictures }

/** Saves any new details in the thing's current row, and returns the answer for the device. */
type SaveFilmResult = (thing: Thing, now: string) => LookUpAgainAnswer

/**
 * Looks up a thing in the film catalogue by its name. If several films have that name, the person
 * chooses one, and the next request contains it as `pick`. Null if `pick` doesn't have that name.
 */
export async function matchFilm(
  parts: Parts,
  thing: Thing,
  { pick, region }: LookUpAgainRequest,
  stopped: AbortSignal,
): Promise<SaveFilmResult | null> {
  const { rows, films } = parts
  const named = films.named(thing.name)
  const { tmdbId, subtype } = filmOf(thing)
  const matched = films.find(subtype, tmdbId)
  const picked =
    pick && named.find((film) => film.id === pick.tmdbId && film.subtype === pick.subtype)
  if (pick && !picked) return null
  if (!picked && named.length > 1) {
    const posters = await Promise.all(named.map((one) => posterOf(parts, thing, one, stopped)))
    const candidates = named.map(({ id, subtype, title, year }, index) => ({
      tmdbId: id,
      subtype,
      title,
      year,
      posterUrl: posters[index] ?? null,
      current: matched?.id === id && matched.subtype === subtype,
    }))
    return () => ({ status: 'candidates', candidates })
  }
  // The name counts more than an earlier match, because the thing may have been renamed to another film.
  const film = picked ?? named[0] ?? matched
  if (!film) return () => ({ status: 'no_match', query: thing.name })

  const other = thingOfFilm(rows, thing.id, film)
  if (other) return () => ({ status: 'already_saved', deleted: false, entityId: other.id })
  const posterUrl = await posterOf(parts, thing, film, stopped)
  const saveProviders = await whereToWatch(parts, { thing, film, region }, stopped)
  return (current, now) => {
    const isNewMatch = film.id !== tmdbId || film.subtype !== subtype
    // Clears details that only the previous film had.
    const missing = tmdbId !== undefined && isNewMatch ? null : undefined
    const { year, director, genres, runtimeMinutes, seasons, cast } = film
    const details = { director, genres, runtimeMinutes, seasons, cast, posterUrl }
    const entries = Object.entries({ ...details, year: year ?? undefined })
    const found = {
      tmdbId: film.id,
      subtype: film.subtype,
      ...Object.fromEntries(entries.map(([name, value]) => [name, value ?? missing])),
    }
    const { changed, kept } = writeDetails({ rows, now }, current, found, SOURCE)
    const updated = rows.find(things, thing.id) ?? current
    return {
      status: 'matched',
      match: { title: film.title, year },
      rematched: isNewMatch,
      changed,
      kept,
      providers: saveProviders(updated, now),
    }
  }
}

export async function checkProviders(
  parts: Parts,
  thing: Thing,
  { region }: LookUpAgainRequest,
  stopped: AbortSignal,
): Promise<SaveFilmResult> {
  const { tmdbId, subtype } = filmOf(thing)
  const film = parts.films.find(subtype, tmdbId)
  const answer = (providers: ProvidersResult) =>
    ({ status: 'providers_checked', providers }) as const
  if (tmdbId === undefined) return () => answer({ status: 'not_asked' })
  if (!film) return () => answer({ status: 'no_record' })
  const saveProviders = await whereToWatch(parts, { thing, film, region }, stopped)
  return (current, now) => answer(saveProviders(current, now))
}

type Wanted = { thing: Thing; film: Film; region: string | undefined }

async function whereToWatch(
  { rows, pagePictures }: Parts,
  { thing, film, region = filmOf(thing).watchProviders?.region }: Wanted,
  stopped: AbortSignal,
): Promise<(thing: Thing, now: string) => ProvidersResult> {
  if (region === undefined) return () => ({ status: 'not_asked' })
  const listed = film.watch[region]
  const lists: Details = { link: listed?.link }
  for (const list of LISTS) {
    if (!listed?.[list]?.length) continue
    lists[list] = await Promise.all(
      listed[list].map(async ({ id, name, logoUrl }) => ({
        id,
        name,
        logoUrl: await pictureOf(
          pagePictures,
          { account: rows.account, thing, address: logoUrl },
          stopped,
        ),
      })),
    )
  }
  const isAnywhere = LISTS.some((list) => lists[list] !== undefined)
  return (current, now) => {
    const { watchProviders: before } = filmOf(current)
    if (!isAnywhere && !before) return { status: 'none_listed', region }
    const context = { rows, now }
    if (!isAnywhere) {
      writeDetails(context, current, { watchProviders: null }, SOURCE)
      return { status: 'cleared', region }
    }
    const found = { region, checkedAt: now, ...lists }
    writeDetails(context, current, { watchProviders: found }, SOURCE)
    const isSame = isSameValue({ ...before, checkedAt: now }, found)
    return { status: 'written', listsChanged: !isSame }
  }
}

const filmOf = (thing: Thing) => parseThingAttributes('movie_tv', detailsOf(thing).attributes)

/** Finds another thing for the same film. The person can then delete one of the two. */
function thingOfFilm(rows: AccountRows, id: ThingId, film: Film): Thing | undefined {
  const isFilm = Sql`"kind" = 'movie_tv' AND "deleted_at" IS NULL AND "id" <> ?
    AND json_extract("attributes", '$.tmdbId') = ? AND json_extract("attributes", '$.subtype') = ?`
  const [same] = rows.where(things, isFilm, id, film.id, film.subtype)
  return same
}

function posterOf({ rows, pagePictures }: Parts, thing: Thing, film: Film, stopped: AbortSignal) {
  const wanted = { account: rows.account, thing, address: film.posterUrl }
  return pictureOf(pagePictures, wanted, stopped)
}

type Picture = { account: AccountId; thing: Thing; address: string | null | undefined }

async function pictureOf(
  pagePictures: PagePictures,
  { account, thing, address }: Picture,
  stopped: AbortSignal,
): Promise<string | undefined> {
  if (!address) return undefined
  const stored = await pagePictures.storeForThing({ account, thingId: thing.id, address }, stopped)
  return stored?.url
}
