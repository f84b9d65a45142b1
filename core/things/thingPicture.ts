import { urlHost } from '../links/webAddress'
import type { ThingAttributes } from './thingAttributes'
import type { ThingKind } from './thingKinds'

/** The picture by which one knows a thing: a cover, a poster, a photo. */
export function thingPictureUrl(attributes: ThingAttributes[ThingKind]): string | null {
  const url = pictureAttribute(attributes)?.trim()
  // Pages may hold any text there.
  return url && urlHost(url) ? url : null
}

function pictureAttribute(attributes: ThingAttributes[ThingKind]): string | undefined {
  switch (attributes.kind) {
    case 'movie_tv':
      return attributes.posterUrl
    case 'book':
      return attributes.coverUrl
    case 'product':
    case 'recipe':
      return attributes.imageUrl
    default:
      return undefined
  }
}
