import type { ConvertedIntoRow } from '@fendles/client/reads/taskPage'
import { resolveDisplayTitle } from '@fendles/core/links/displayTitle'
import { Row } from '@fendles/design'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { kindMark } from '@fendles/design/theme/theme'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon } from '@fendles/design/tokens'

/** A link to the note that the task's checklist was turned into. */
export function ConvertedInto({ note, onOpen }: { note: ConvertedIntoRow; onOpen(): void }) {
  const theme = useTheme()
  const title = resolveDisplayTitle(note).text
  const progress = note.total > 0 ? `${note.done} of ${note.total} done` : undefined
  return (
    <Row
      title={title}
      lead={<NotesKindIcon color={kindMark(theme, 'note')} size={icon.row} />}
      trailing={progress}
      accessibilityLabel={['Now a note', title, progress].filter(Boolean).join(', ')}
      onPress={onOpen}
      chevron
      last
    />
  )
}
