import { failure } from '@fendles/core/wording/failure'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'
import { Linking } from 'react-native'
import { MAP_PAGES_URL } from '../../base/config/buildConfig'
import { showMessage } from '../../base/frame/appMessage'
import { mapsAppLink } from './mapsAppLink'
import type { MapsPlace } from './mapsPlace'

type MapsLink = { label: string; url: string }

function mapsLinks(place: MapsPlace): MapsLink[] {
  const { name, lat, lng, formattedAddress } = place
  const isFound = lat !== null && lng !== null
  // A name alone isn't enough to find the right place.
  if (!isFound && !formattedAddress?.trim()) return []
  const query = isFound ? `${lat},${lng}` : [name, formattedAddress].join(', ')
  const app = mapsAppLink(place, query)
  const page = MAP_PAGES_URL?.replace('{q}', encodeURIComponent(query))
  return [
    ...(app ? [{ label: 'Maps', url: app }] : []),
    ...(page ? [{ label: 'Map in the browser', url: page }] : []),
  ]
}

export function canOpenInMaps(place: MapsPlace): boolean {
  return mapsLinks(place).length > 0
}

export function openPlaceInMaps(place: MapsPlace): void {
  const links = mapsLinks(place)
  const [first, ...others] = links
  if (first && others.length === 0) openMapsLink(first)
  else if (first) {
    const actions = links.map((link) => ({ label: link.label, run: () => openMapsLink(link) }))
    showActionMenu(actions, { title: place.name })
  }
}

/** Doesn't use `openLink`, which refuses addresses such as "maps:" and "geo:". */
function openMapsLink({ url }: MapsLink): void {
  Linking.openURL(url).catch(() =>
    showMessage({ kind: 'failure', text: failure({ verb: 'open', object: 'Maps' }) }),
  )
}
