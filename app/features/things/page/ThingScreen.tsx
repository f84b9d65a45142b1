import { PlaceholderOrTrouble } from '@fendles/app/base/library/PlaceholderOrTrouble'
import { useFreshRead } from '@fendles/app/base/library/useRead'
import { WorkingView } from '@fendles/app/base/library/WorkingView'
import { DocumentScreen } from '@fendles/app/parts/documents/DocumentScreen'
import { useThing } from '@fendles/app/parts/things/useThing'
import { thingPageRead } from '@fendles/client/reads/thingPage'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { Redirect } from 'expo-router'
import type { ComponentType } from 'react'
import { ThingGone } from './ThingGone'
import type { ThingPageProps } from './thingPageProps'

export type ThingPages = Record<Exclude<ThingKind, 'task'>, ComponentType<ThingPageProps>>

export function ThingScreen({ thingId, pages }: { thingId: ThingId; pages: ThingPages }) {
  const { data: page, isFetched, isError, refetch } = useThing(thingId)
  const fresh = useFreshRead(thingPageRead(thingId))
  // The thing may have been turned into a task on another device.
  if (fresh?.[0]?.kind === 'task') return <Redirect href={`/task/${thingId}`} />
  if (page && page.thing.kind !== 'task') {
    const Page = pages[page.thing.kind]
    return <Page page={page} />
  }
  return (
    <DocumentScreen title="" back="/" testID="thing-page">
      {!isFetched && !isError && (
        <PlaceholderOrTrouble>
          <WorkingView phrase="Opening this" />
        </PlaceholderOrTrouble>
      )}
      {isError && <CouldNotRead glyph={NotesKindIcon} object="that" onRetry={refetch} />}
      {fresh?.length === 0 && <ThingGone thingId={thingId} />}
    </DocumentScreen>
  )
}
