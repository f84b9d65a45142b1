import { foldName } from '@fendles/core/ids/textFolding'
import type { ReadThing } from '../mentions/askForThings'
import { type PlaceHit, type PlaceService, PlaceServiceError } from './placeService'
import { areasNamed } from './towns'
import { isElsewhere, type Whereabouts } from './whereabouts'

/** Finds the coordinates of places that a note mentions, if their names are unambiguous. */
export async function locateNamedPlaces(
  { account, service }: { account: string; service: PlaceService | null },
  found: readonly ReadThing[],
  stopped: AbortSignal,
): Promise<ReadThing[]> {
  const isPlace = ({ thingKind }: ReadThing) => thingKind === 'place'
  const names = found.filter(isPlace).map(({ words }) => words)
  const areas = names.length > 0 ? await areasNamed(account, names) : []
  const located: ReadThing[] = []
  for (const thing of found) {
    const area = isPlace(thing) ? areas.shift() : null
    if (area?.kind === 'town') {
      located.push({ ...thing, details: { subtype: 'town' }, where: whereaboutsOf(area.town) })
    } else if (area) {
      located.push({ ...thing, details: { placeClass: area.kind } })
    } else if (isPlace(thing) && service) {
      located.push({ ...thing, where: await findByName(service, thing.words, stopped) })
    } else located.push(thing)
  }
  return located
}

function whereaboutsOf({ id, lat, lng, address }: PlaceHit): Whereabouts {
  return { googlePlaceId: id, lat, lng, formattedAddress: address }
}

/** Undefined unless the service knows exactly one place with this name. */
async function findByName(
  service: PlaceService,
  name: string,
  stopped: AbortSignal,
): Promise<Whereabouts | undefined> {
  try {
    const [first, ...others] = (await service(name, null, stopped))
      .filter((hit) => foldName(hit.name) === foldName(name))
      .map(whereaboutsOf)
    return first && !others.some((other) => isElsewhere(first, other)) ? first : undefined
  } catch (error) {
    // The place is saved without coordinates. Its page lets the person set them.
    if (error instanceof PlaceServiceError) return undefined
    throw error
  }
}
