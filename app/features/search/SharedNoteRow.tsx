import type { SharedNoteHit } from '@fendles/client/search/searchAnswer'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { ShareIcon } from '@fendles/design/glyphs/icons'
import { NamedRow } from '@fendles/design/rows/NamedRow'
import { openNote } from '../../base/frame/navigation/openNote'

type Props = { note: SharedNoteHit; onOpen?(): void }

/** A note by somebody else. */
export function SharedNoteRow({ note, onOpen }: Props) {
  const { id, title, ownerName, snippet } = note
  return (
    <NamedRow
      glyph={ShareIcon}
      name={title}
      about={[ownerName, snippet].filter(Boolean).join(SEPARATOR) || null}
      onPress={() => {
        onOpen?.()
        openNote(id, { find: snippet ?? undefined })
      }}
    />
  )
}
