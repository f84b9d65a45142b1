import { libraryKinds } from '@fendles/core/things/libraryKinds'
import { useMoment } from '../../../base/dates/useMoment'
import { DocumentBand } from '../../../parts/documents/DocumentBand'
import { DocumentFootnote } from '../../../parts/documents/DocumentFootnote'
import { DocumentEyebrow, DocumentTitle } from '../../../parts/documents/DocumentHead'
import { LinkRow } from '../../../parts/documents/LinkRow'
import { LivesInBand } from '../../../parts/things/LivesInBand'
import { SavingNotesBand } from '../../../parts/things/SavingNotesBand'
import { ThingDocument } from '../../../parts/things/ThingDocument'
import { savedLine } from '../../../parts/things/thingBase'
import { thingLink } from '../../../parts/things/thingLink'
import { useOpenThingLink } from '../../../parts/things/useOpenThingLink'
import type { ThingOnPage } from '../../../parts/things/useThing'

/** The page of a person, a topic and every other thing whose kind has no page of its own. */
export function GenericPage({ page }: { page: ThingOnPage }) {
  const moment = useMoment()
  const openThingLink = useOpenThingLink(page.thing)
  const { thing, notes } = page
  const link = thingLink(page)
  const saved = savedLine(notes.at(-1)?.createdAt ?? thing.createdAt, moment)
  return (
    <ThingDocument page={page}>
      <DocumentEyebrow label={libraryKinds[thing.kind].wording.label} />
      <DocumentTitle title={thing.name} />
      {link && (
        <DocumentBand>
          <LinkRow title="Open" onPress={() => void openThingLink(link)} testID="thing-open" />
        </DocumentBand>
      )}
      <LivesInBand page={page} />
      <SavingNotesBand notes={notes} />
      {saved && <DocumentFootnote text={saved} />}
    </ThingDocument>
  )
}
