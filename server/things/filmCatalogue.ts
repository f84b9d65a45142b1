/*
 * Reads a JSON list of films and series once and answers lookups from memory, by title or by
 * subtype and id. Opening is synchronous and throws a FilmCatalogueError if the file can't be
 * read, isn't JSON or breaks the schema, so one bad entry rejects the whole list. Later changes to
 * the file aren't noticed until it is opened again.
 */
import { readFileSync } from 'node:fs'
import { foldName } from '@fendles/core/ids/textFolding'
import { watchProvidersSchema } from '@fendles/core/things/watchProviders'
import { groupBy } from '@fendles/core/values/groupBy'
import { z } from 'zod'

const filmSchema = z.object({
  id: z.string().regex(/^\d+$/),
  subtype: z.enum(['film', 'series']),
  title: z.string().min(1),
  year: z.number().nullable().default(null),
  director: z.string().optional(),
  genres: z.array(z.string()).optional(),
  /** Only for films. */
  runtimeMinutes: z.number().optional(),
  /** Only for series. */
  seasons: z.number().optional(),
  cast: z.array(z.string()).optional(),
  posterUrl: z.string().optional(),
  /** Where the film can be watched, by country. */
  watch: z
    .record(
      z.string().regex(/^[A-Z]{2}$/),
      watchProvidersSchema.omit({ region: true, checkedAt: true }),
    )
    .default({}),
})

export class FilmCatalogueError extends Error {
  override name = 'FilmCatalogueError'
}

export type Film = z.infer<typeof filmSchema>

export type FilmCatalogue = ReturnType<typeof openFilmCatalogue>

/** "{server}" in the file stands for the server's own address. */
export function openFilmCatalogue(file: string, lastingUrl: string | null) {
  const films = readFilms(file, lastingUrl ?? '')
  const byName = groupBy(films, ({ title }) => nameKey(title))
  // If two entries share a subtype and id, the later one in the file wins.
  const byId = new Map(films.map((film) => [idKey(film.subtype, film.id), film]))
  return {
    named: (name: string): readonly Film[] => byName.get(nameKey(name)) ?? [],
    find: (subtype: unknown, id: unknown): Film | null => byId.get(idKey(subtype, id)) ?? null,
  }
}

function readFilms(file: string, lastingUrl: string): Film[] {
  try {
    // Replaced in the raw text before parsing, so it reaches the strings of every entry. Without a
    // server address, "{server}/a.jpg" becomes "/a.jpg".
    const text = readFileSync(file, 'utf8').replaceAll('{server}', lastingUrl)
    return filmSchema.array().parse(JSON.parse(text))
  } catch (cause) {
    const problem = cause instanceof z.ZodError ? z.prettifyError(cause) : String(cause)
    throw new FilmCatalogueError(`FENDLES_FILMS names a file that can’t be read: ${problem}`, {
      cause,
    })
  }
}

/**
 * A film and a series may share an id, so "film 12" and "series 12" stay apart. Values of other
 * types become text: the number 12 finds the id "12".
 */
const idKey = (subtype: unknown, id: unknown) => `${subtype} ${id}`

/** Removes the year, as in "Playtime (1967)". */
const nameKey = (name: string) => foldName(name.replace(/\s*\(\d{4}\)\s*$/, ''))
