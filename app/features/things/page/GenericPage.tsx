import { useMoment } from '@fendles/app/base/dates/useMoment'
import { DocumentBand } from '@fendles/app/parts/documents/DocumentBand'
import { DocumentFootnote } from '@fendles/app/parts/documents/DocumentFootnote'
import { DocumentEyebrow, DocumentTitle } from '@fendles/app/parts/documents/DocumentHead'
import { LinkRow } from '@fendles/app/parts/documents/LinkRow'
import { AllNotesBand } from '@fendles/app/parts/things/AllNotesBand'
import { LivesInBand } from '@fendles/app/parts/things/LivesInBand'
import { ThingDocument } from '@fendles/app/parts/things/ThingDocument'
import { savedLine } from '@fendles/app/parts/things/thingBase'
import { thingUrl } from '@fendles/app/parts/things/thingUrl'
import { useOpenThingUrl } from '@fendles/app/parts/things/useOpenThingUrl'
import type { ThingOnPage } from '@fendles/client/reads/things/thingPage'
import { type ThingKind, thingKinds } from '@fendles/core/things/thingKinds'

/** The page of things whose kind has no page of its own, such as people and topics. */
export function GenericPage({ page }: { page: ThingOnPage }) {
  const moment = useMoment()
  const openThingUrl = useOpenThingUrl(page.thing)
  const { thing, notes } = page
  const link = thingUrl(page)
  const saved = savedLine(notes.at(-1)?.createdAt ?? thing.createdAt, moment)
  return (
    <ThingDocument page={page}>
      <DocumentEyebrow label={eyebrowOf(thing.kind)} />
      <DocumentTitle title={thing.name} />
      {link && (
        <DocumentBand>
          <LinkRow title="Open" onPress={() => void openThingUrl(link)} testID="thing-open" />
        </DocumentBand>
      )}
      <LivesInBand page={page} />
      <AllNotesBand page={page} />
      {saved && <DocumentFootnote text={saved} />}
    </ThingDocument>
  )
}

function eyebrowOf(kind: ThingKind): string {
  return kind === 'other' ? 'Saved' : thingKinds[kind].wording.label
}
