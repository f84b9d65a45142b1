import { urlHost } from '../links/webAddress'
import { recordOf } from '../values/recordOf'
import type { ThingAttributes } from './thingAttributes'
import { type ThingKind, thingKinds } from './thingKinds'

export function thingPictureUrl(attributes: ThingAttributes[ThingKind]): string | null {
  const { picture } = thingKinds[attributes.kind]
  const stored = picture && recordOf(attributes)[picture]
  // The attribute can be any text, not only a web address.
  const url = typeof stored === 'string' ? stored.trim() : ''
  return urlHost(url) ? url : null
}
