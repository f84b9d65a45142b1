import type { ThingOnPage } from '@fendles/client/reads/thingPage'

export type ThingPageProps = { page: ThingOnPage }
