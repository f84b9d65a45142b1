import { LongRows } from '@fendles/design/lists/LongRows'
import { openNote } from '../../base/frame/navigation/openNote'
import { DocumentBand } from '../documents/DocumentBand'
import { LinkRow } from '../documents/LinkRow'
import type { ThingBase } from './thingBase'

/** The notes that a thing is on besides the one it was saved with. */
export function OtherNotesBand({ base: { others } }: { base: Pick<ThingBase, 'others'> }) {
  if (others.length === 0) return null
  return (
    <DocumentBand label="Also in" testID="other-notes">
      <LongRows
        rows={others}
        renderRow={({ noteId, title, meta }) => (
          <LinkRow key={noteId} title={title} meta={meta} onPress={() => openNote(noteId)} />
        )}
      />
    </DocumentBand>
  )
}
