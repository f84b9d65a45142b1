import { recordBookProgress } from '@fendles/client/writes/things/thingState'
import { useState } from 'react'
import { useMoment } from '../../../../base/dates/useMoment'
import { succeedsOrTells } from '../../../../base/frame/succeedsOrTells'
import { useClient } from '../../../../base/library/useClient'
import { phoneRegion } from '../../../../base/platform/phoneRegion'
import { ArtBand } from '../../../../parts/documents/ArtBand'
import { ClampedProse } from '../../../../parts/documents/ClampedProse'
import { DocumentAbsenceBlock } from '../../../../parts/documents/DocumentAbsenceBlock'
import { DocumentBand } from '../../../../parts/documents/DocumentBand'
import { DocumentFootnote } from '../../../../parts/documents/DocumentFootnote'
import { DocumentMetaLine } from '../../../../parts/documents/DocumentHead'
import { LinkRow } from '../../../../parts/documents/LinkRow'
import { StateRow } from '../../../../parts/documents/StateRow'
import { LivesInBand } from '../../../../parts/things/LivesInBand'
import { OtherNotesBand } from '../../../../parts/things/OtherNotesBand'
import { PersonalBand } from '../../../../parts/things/PersonalBand'
import { ThingDocument } from '../../../../parts/things/ThingDocument'
import { thingBase } from '../../../../parts/things/thingBase'
import { markThing } from '../../../../parts/things/thingChanges'
import { useOpenThingLink } from '../../../../parts/things/useOpenThingLink'
import type { ThingPageProps } from '../thingPageProps'
import { bookLinks } from './bookLinks'
import { bookModel } from './bookModel'
import { ProgressSheet } from './ProgressSheet'

const BLURB_LINES = 5

export function BookPage({ page }: ThingPageProps) {
  const client = useClient()
  const moment = useMoment()
  const openThingLink = useOpenThingLink(page.thing)
  const [isAsking, setIsAsking] = useState(false)
  const { thing } = page
  const { thingId } = thing
  const base = thingBase(page, moment)
  const book = bookModel(thing, moment)
  const links = bookLinks(page, phoneRegion())
  const { title, qualifier, next } = book.state

  const steps = {
    Start: () => void markThing(client, { thingId, state: 'reading' }),
    Update: () => setIsAsking(true),
  }
  async function save(reached: number): Promise<void> {
    const saving = client.write(recordBookProgress, { thingId, page: reached })
    if (await succeedsOrTells(saving)) setIsAsking(false)
  }
  async function finish(): Promise<void> {
    if (await markThing(client, { thingId, state: 'read' })) setIsAsking(false)
  }

  return (
    <ThingDocument page={page}>
      <ArtBand
        kind="book"
        imageUrl={book.coverUrl}
        title={thing.name}
        metaLine={book.metaLine}
        metaLines={0}
      />
      <StateRow
        kind="book"
        title={title}
        qualifier={qualifier}
        pill={next && { label: next, onPress: steps[next], testID: 'book-next' }}
        progress={book.progress}
      />
      {book.blurb && (
        <DocumentBand>
          <ClampedProse text={book.blurb} lines={BLURB_LINES} />
        </DocumentBand>
      )}
      {book.subjects && <DocumentMetaLine text={book.subjects} lines={2} />}
      {!book.metaLine && !book.blurb && (
        <DocumentAbsenceBlock
          headline="Nothing read from this yet"
          line="No author, page count or publication year has been read from what you saved."
        />
      )}
      <PersonalBand page={page} base={base} />
      {links.length > 0 && (
        <DocumentBand>
          {links.map(({ title, host, url, purpose }) => (
            <LinkRow
              key={title}
              title={title}
              meta={host}
              onPress={() => void openThingLink(url, purpose)}
            />
          ))}
        </DocumentBand>
      )}
      <LivesInBand page={page} />
      <OtherNotesBand page={page} base={base} />
      {base.savedLine && <DocumentFootnote text={base.savedLine} />}
      <ProgressSheet
        visible={isAsking}
        page={book.page}
        pageCount={book.pageCount}
        onSave={save}
        onFinished={finish}
        onClose={() => setIsAsking(false)}
      />
    </ThingDocument>
  )
}
