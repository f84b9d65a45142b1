import type { ThingOnPage } from '@fendles/client/reads/thingPage'
import { openNote } from '../../base/frame/navigation/openNote'
import { DocumentBand } from '../documents/DocumentBand'
import { LinkRow } from '../documents/LinkRow'
import { ManyNotes } from './ManyNotes'
import type { ThingBase } from './thingBase'

type Props = { page: ThingOnPage; base: Pick<ThingBase, 'others'> }

/** Notes that mention a thing, except the one it was saved with. */
export function OtherNotesBand({ page, base: { others } }: Props) {
  if (others.length === 0) return null
  return (
    <DocumentBand label="Also in" testID="other-notes">
      <ManyNotes
        thingId={page.thing.thingId}
        rows={others}
        renderRow={({ noteId, title, meta }) => (
          <LinkRow key={noteId} title={title} meta={meta} onPress={() => openNote(noteId)} />
        )}
      />
    </DocumentBand>
  )
}
