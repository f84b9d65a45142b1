import type { ThingId } from '@fendles/core/ids/recordId'
import { EmptyState } from '@fendles/design'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { NotRead } from '@fendles/design/lists/NotRead'
import { WorkingView } from '../../../base/library/WorkingView'
import { DocumentScreen } from '../../../parts/documents/DocumentScreen'
import { useThing } from '../../../parts/things/useThing'
import { thingPageOf } from './thingPages'

/** The page of any thing that isn't a task. */
export function ThingScreen({ thingId }: { thingId: ThingId }) {
  const { data: page, isFetched, isError, refetch } = useThing(thingId)
  if (page) {
    const Page = thingPageOf(page.thing.kind)
    return <Page page={page} />
  }
  return (
    <DocumentScreen title="" back="/" testID="thing-page">
      {page === null && !isFetched && !isError && <WorkingView phrase="Opening this" />}
      {isError && <NotRead glyph={NotesKindIcon} object="that" onRetry={refetch} />}
      {isFetched && <EmptyState glyph={NotesKindIcon} headline="This is no longer here" />}
    </DocumentScreen>
  )
}
