import type { ListedKind } from '@fendles/app/base/frame/navigation/openThingList'
import { shelfNouns } from '../shelfNouns'
import { websiteName } from '../websiteWording'
import { attributesOf } from './thingFields'
import type { ThingInList } from './thingInList'

/** The name shown in the list. Sorting by name uses it too. */
export function nameInList(thing: ThingInList, kind: ListedKind): string {
  const name = kind === 'website' ? websiteName(thing, attributesOf(thing, kind)) : thing.name
  return name.trim() || `Untitled ${shelfNouns[kind]}`
}
