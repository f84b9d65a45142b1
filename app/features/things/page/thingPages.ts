import type { ThingOnPage } from '@fendles/client/reads/thingPage'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import type { ComponentType } from 'react'
import { GenericPage } from './GenericPage'

export type ThingPageProps = { page: ThingOnPage }

/** The pages of the kinds that have one of their own. */
const pages: Partial<Record<ThingKind, ComponentType<ThingPageProps>>> = {}

/** What shows a thing of this kind. */
export function thingPageOf(kind: ThingKind): ComponentType<ThingPageProps> {
  return pages[kind] ?? GenericPage
}
