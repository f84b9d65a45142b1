import type { ThingId } from '@fendles/core/ids/recordId'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { NotRead } from '@fendles/design/lists/NotRead'
import { Redirect } from 'expo-router'
import { StillToCome } from '../../../base/library/StillToCome'
import { WorkingView } from '../../../base/library/WorkingView'
import { DocumentScreen } from '../../../parts/documents/DocumentScreen'
import { useThing } from '../../../parts/things/useThing'
import { ThingGone } from './ThingGone'
import { thingPageOf } from './thingPages'

/** The page of any thing that isn't a task. */
export function ThingScreen({ thingId }: { thingId: ThingId }) {
  const { data: page, isFetched, isError, refetch } = useThing(thingId)
  // A product that turned out to be something to do, maybe on another device.
  if (page?.thing.kind === 'task') return <Redirect href={`/task/${thingId}`} />
  if (page) {
    const Page = thingPageOf(page.thing.kind)
    return <Page page={page} />
  }
  return (
    <DocumentScreen title="" back="/" testID="thing-page">
      {!isFetched && !isError && (
        <StillToCome>
          <WorkingView phrase="Opening this" />
        </StillToCome>
      )}
      {isError && <NotRead glyph={NotesKindIcon} object="that" onRetry={refetch} />}
      {isFetched && <ThingGone thingId={thingId} />}
    </DocumentScreen>
  )
}
