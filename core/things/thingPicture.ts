import { urlHost } from '../links/webAddress'
import { recordOf } from '../values/recordOf'
import type { ThingAttributes } from './thingAttributes'
import { type ThingKind, thingKinds } from './thingKinds'

/** The picture by which one knows a thing: a cover, a poster, a photo. */
export function thingPictureUrl(attributes: ThingAttributes[ThingKind]): string | null {
  const { picture } = thingKinds[attributes.kind]
  const stored = picture && recordOf(attributes)[picture]
  // Pages may hold any text there.
  const url = typeof stored === 'string' ? stored.trim() : ''
  return urlHost(url) ? url : null
}
