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
  /** Of a film. */
  runtimeMinutes: z.number().optional(),
  /** Of a series. */
  seasons: z.number().optional(),
  cast: z.array(z.string()).optional(),
  posterUrl: z.string().optional(),
  /** Where it can be watched, by region. */
  watch: z
    .record(
      z.string().regex(/^[A-Z]{2}$/),
      watchProvidersSchema.omit({ region: true, checkedAt: true }),
    )
    .default({}),
})

/** Its message tells the person who starts the server what to look at. */
export class FilmCatalogueError extends Error {
  override name = 'FilmCatalogueError'
}

export type Film = z.infer<typeof filmSchema>

export type FilmCatalogue = ReturnType<typeof openFilmCatalogue>

/**
 * The films and series that a server knows, from a JSON file with a list of them. "{server}" stands
 * there for the server's own address.
 */
export function openFilmCatalogue(file: string, lastingUrl: string | null) {
  const films = readFilms(file, lastingUrl ?? '')
  const byName = groupBy(films, ({ title }) => nameKey(title))
  const byId = new Map(films.map((film) => [idKey(film.subtype, film.id), film]))
  return {
    /** Several films can have one name. */
    named: (name: string): readonly Film[] => byName.get(nameKey(name)) ?? [],
    find: (subtype: unknown, id: unknown): Film | null => byId.get(idKey(subtype, id)) ?? null,
  }
}

function readFilms(file: string, lastingUrl: string): Film[] {
  try {
    const text = readFileSync(file, 'utf8').replaceAll('{server}', lastingUrl)
    return filmSchema.array().parse(JSON.parse(text))
  } catch (cause) {
    const problem = cause instanceof z.ZodError ? z.prettifyError(cause) : String(cause)
    throw new FilmCatalogueError(`FENDLES_FILMS names a file that can’t be read: ${problem}`, {
      cause,
    })
  }
}

const idKey = (subtype: unknown, id: unknown) => `${subtype} ${id}`

/** Pages call a film "Playtime (1967)". */
const nameKey = (name: string) => foldName(name.replace(/\s*\(\d{4}\)\s*$/, ''))
