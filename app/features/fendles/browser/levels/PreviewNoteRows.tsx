import { useMoment } from '@fendles/app/base/dates/useMoment'
import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import type { FendlePreviewNote } from '@fendles/client/reads/fendles/fendlePreview'
import { kindGlyphs } from '@fendles/design/glyphs/kindGlyphs'
import { notePreview } from './notePreview'
import { PanelRow } from './PanelRow'
import type { PanelPaint } from './panelPaint'

type Props = { notes: readonly FendlePreviewNote[]; paint: PanelPaint }

export function PreviewNoteRows({ notes, paint }: Props) {
  const { now, zone } = useMoment()
  return notes.map((note) => {
    const { noteId, title, kind, meta, cover } = notePreview(note, now, zone)
    return (
      <PanelRow
        key={noteId}
        glyph={kindGlyphs[kind]}
        cover={cover}
        title={title}
        meta={meta}
        label={`${title}, ${meta}`}
        paint={paint}
        onPress={() => openNote(noteId)}
        testID={`preview-note-${noteId}`}
      />
    )
  })
}
