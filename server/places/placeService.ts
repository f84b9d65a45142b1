import type { Coordinates } from '@fendles/core/places/mapRegion'
import { isRecord } from '@fendles/core/values/recordOf'
import { SERVICE_ID } from '@fendles/core/wire/placeSearch'
import { fetchPublic, LinkError } from '../links/fetchPublic'
import { textOf } from '../things/pageValues'
import { validPoint } from './coordinates'

export type PlaceHit = Coordinates & { id: string; name: string; address: string | null }

export type PlaceService = ReturnType<typeof createPlaceService>

export class PlaceServiceError extends Error {
  override name = 'PlaceServiceError'
  readonly isQuotaUsedUp: boolean
  constructor(cause: unknown) {
    super('The service for places gave no answer.', { cause })
    this.isQuotaUsedUp = cause instanceof LinkError && cause.reason === 'http_429'
  }
}

const MAX_BYTES = 1024 ** 2
const REQUEST_TIMEOUT_MS = 6000
const MAX_HITS = 20
const MAX_ADDRESS_LENGTH = 250

/**
 * Connects to a service that finds shops and addresses. `template` is the service's URL with the placeholders "{q}",
 * "{lat}" and "{lng}". The service must return GeoJSON.
 */
export function createPlaceService(template: string) {
  const { origin } = new URL(template)

  async function ask(address: string, stopped: AbortSignal): Promise<unknown> {
    try {
      const { bytes } = await fetchPublic(address, {
        accept: 'application/geo+json,application/json',
        isWanted: (type) => /json/i.test(type),
        maxBytes: MAX_BYTES,
        // The service may run on the same machine or in the same private network.
        ownOrigins: [origin],
        signal: AbortSignal.any([stopped, AbortSignal.timeout(REQUEST_TIMEOUT_MS)]),
      })
      return JSON.parse(bytes.toString())
    } catch (error) {
      stopped.throwIfAborted()
      throw new PlaceServiceError(error)
    }
  }

  return async (terms: string, near: Coordinates | null, stopped: AbortSignal) => {
    const answer = await ask(addressFor(template, terms, near), stopped)
    const features = isRecord(answer) ? [answer.features].flat() : []
    return features.slice(0, MAX_HITS).flatMap(hitOf)
  }
}

function addressFor(template: string, terms: string, near: Coordinates | null): string {
  // Two decimals are about a kilometre: precise enough to find nearby places without revealing where the person is.
  const values = { q: terms, lat: near?.lat.toFixed(2), lng: near?.lng.toFixed(2) }
  const url = new URL(template)
  const params = [...url.searchParams]
  for (const [param, text] of params) {
    const filled = text.replace(
      /\{(q|lat|lng)\}/g,
      (_, name: keyof typeof values) => values[name] ?? '',
    )
    if (filled === '') url.searchParams.delete(param)
    else url.searchParams.set(param, filled)
  }
  url.pathname = url.pathname.replace('%7Bq%7D', encodeURIComponent(terms))
  return url.href
}

function hitOf(feature: unknown): PlaceHit[] {
  if (!isRecord(feature) || !isRecord(feature.geometry) || !isRecord(feature.properties)) return []
  const [lng, lat] = [feature.geometry.coordinates].flat()
  const point = validPoint(lat, lng)
  const { properties } = feature
  const text = (...names: string[]) =>
    names.map((name) => textOf(properties[name], MAX_ADDRESS_LENGTH)).find(Boolean)
  const street = [text('street'), text('housenumber')].filter(Boolean).join(' ')
  const town = [text('postcode'), text('city')].filter(Boolean).join(' ')
  const parts = [street, town, text('state'), text('country')].filter(Boolean).join(', ')
  const address = text('label', 'display_name', 'formatted') ?? (parts || null)
  const name = text('name') ?? address?.split(',')[0]
  if (!point || !name) return []
  const serviceId = [feature.id, properties.id, properties.place_id, properties.osm_id].find(
    (id) => typeof id === 'number' || (typeof id === 'string' && id.length <= MAX_ADDRESS_LENGTH),
  )
  const id = `${SERVICE_ID}${serviceId ?? `${point.lat},${point.lng} ${name}`}`
  return [{ ...point, id, name, address }]
}
